/*
 * Tests tool management through its API, signed in as headquarters or as one of three engineers,
 * and looks into the collections where an answer doesn't show enough. Most tests take in a fresh
 * tool, put it into an order or a count, and decide the approvals step by step with
 * decideApproval. The helpers fill valid forms that a test then spoils in one point. Demo data is
 * present as well, so figures are compared with a value taken before or with the lists, not with
 * fixed numbers.
 */
import dayjs from 'dayjs'
import { sum } from 'es-toolkit'
import { describe, expect, it } from 'vitest'
import { initiatorWithdraw } from '@/api/workflow/audit'
import { outLogFactory } from '@/api/operationLog'
import * as scores from '@/api/toolManagement/assessment'
import * as configuring from '@/api/toolManagement/configs'
import * as counting from '@/api/toolManagement/inventory'
import * as orders from '@/api/toolManagement/orders'
import { getFranchiseeEngineers } from '@/api/toolManagement/service'
import * as api from '@/api/toolManagement/tools'
import { approvals } from '@server/core/approvals'
import { cast, orgs } from '@server/core/cast'
import { now, setClock, timeText } from '@server/core/clock'
import { demoPhoto } from '@server/core/files'
import { materials } from '@server/serviceStation/catalogue'
import { stationOrgs, stationStaff } from '@server/stations/cast'
import { backend, decideApproval, intercept, person, refused, signInAs, todosOf } from '@server/testing'
import { compensations, handovers, mainTasks, scraps, subTasks, tools } from './records'
import { takeIn } from './warehouse'

const [hq, ma, zheng, tang] = [
  cast.headquarters,
  cast.engineer,
  cast.secondEngineer,
  stationStaff.nanjing.engineers[0],
].map(person)
/**
 * One page large enough to hold the whole list, so that entries aren't lost on a second page.
 */
const all = { pageNum: 1, pageSize: 500 }

const codeOf = (materialName: string) => materials.only({ materialName }).materialNo
/**
 * Gives undefined when the warehouse takes nothing in, which the type hides. The test of
 * configurations relies on it.
 */
const issue = (name = '扭矩扳手', to = ma) => takeIn(to.member.workNo, codeOf(name))!
/**
 * Reads the record by its id, because the object a test holds may be older than the change it
 * looks for.
 */
const statusOf = ({ id }: { id: number }) => tools.get(id)!.status
/**
 * Asks as the Nanjing engineer, so it works only while the tool is his.
 */
const historyOf = async (busiId: number) =>
  (await tang(outLogFactory, { busiId, busiType: 'TOOL_INSTANCE' })).map(one => one.operateContent)

/**
 * Giver and station are deliberately false, so that the tests show that the server takes both from
 * the caller. The same form serves both as a draft and for submission.
 */
const handover = (instanceNo: string, more?: Partial<orders.HandoverForm>): orders.HandoverForm => ({
  stationId: 99,
  fromKeeper: '别人',
  fromEmployeeNo: 'K0',
  toKeeper: '汤伟',
  toEmployeeNo: tang.member.workNo,
  toPhone: '',
  handoverType: '调岗',
  planHandoverDate: '2030-01-02',
  reason: '',
  remark: '',
  items: [{ instanceNo, photoUrls: [] }],
  ...more,
})
/**
 * Station and price are false here too; the order must show the real ones.
 */
const scrapForm = (instanceNo: string, more?: Partial<orders.ScrapForm>): orders.ScrapForm => ({
  stationId: '99',
  instanceNo,
  unitPrice: 1,
  scrapType: 'EXPIRE_SCRAP',
  usedDuration: '',
  scrapReason: '到期',
  ...more,
})
/**
 * Creates and submits as the same person, and returns the record as it is after that, with its
 * approval.
 */
async function scrap(instanceNo: string, more?: Partial<orders.ScrapForm>, by = ma) {
  const id = await by(orders.createScrapOrder, scrapForm(instanceNo, more))
  await by(orders.submitScrapOrder, { id })
  return scraps.get(id)!
}

describe('a configuration', () => {
  const settings = {
    category: '防护类',
    spec: '',
    equipCondition: '每人/个',
    participateInventory: '是',
    purchaseChannel: '配件系统',
  }

  it('takes a part once, with the catalogue’s name, and decides what is taken in and for how long', async () => {
    // The clock is fixed, so that the expiry dates below can be written out.
    setClock('2030-03-10 10:00')
    const form = { ...settings, materialCode: codeOf('绝缘鞋'), toolName: '假名', unitPrice: 1 }
    // A part without a configuration isn't a tool, so taking it in yields none.
    expect(issue('绝缘鞋')).toBeUndefined()
    await hq(configuring.createToolConfig, form)
    await refused(hq(configuring.createToolConfig, form), '该物料已配置为工具')
    const { id, configId } = issue('绝缘鞋')
    expect(await ma(api.getToolInstanceDetail, { id })).toMatchObject({
      toolName: '绝缘鞋',
      unitPrice: 260,
      expireDate: '2031-03-10',
    })
    // The change reaches a tool that already exists: its life grows from one year to three,
    // counted from the same 10 March.
    await hq(configuring.updateToolConfig, { ...settings, id: configId, category: '金属类' })
    expect(await ma(api.getToolInstanceDetail, { id })).toMatchObject({ expireDate: '2033-03-10' })
    await hq(configuring.toggleToolConfigStatus, { id: configId, status: 'DISABLED' })
    expect(issue('绝缘鞋')).toBeUndefined()
  })

  it('has its categories asked for once, and again after a refusal', async () => {
    await signInAs(cast.headquarters)
    // The cache lives in the module, so a test that ran earlier may have filled it.
    configuring.clearCategoriesCache()
    let asked = 0
    // Only the first request for the categories is answered with a refusal. The counter rises just
    // for matching addresses, as the second condition isn't evaluated for others.
    intercept(url => (url.includes('categories') && !asked++ ? Response.json({ code: 1 }) : undefined))
    await refused(configuring.getToolCategories(), 1)
    // The two calls at once share one request and the next is served from the cache. With the
    // refused one that makes 2.
    await Promise.all([configuring.getToolCategories(), configuring.getToolCategories()])
    expect(await configuring.getToolCategories()).toHaveLength(4)
    expect(asked).toBe(2)
  })
})

// The last day itself still counts as SOON, and the warning reaches 30 days ahead: from 10 March
// to 9 April, but not to the 10th. A tool that is gone gets no warning, however long ago it
// expired.
it.each([
  ['2030-03-09', 'IN_USE', 'OVERDUE'],
  ['2030-03-10', 'IN_USE', 'SOON'],
  ['2030-04-09', 'COMPENSATING', 'SOON'],
  ['2030-04-10', 'IN_USE', undefined],
  ['2030-03-09', 'SCRAPPED', undefined],
  ['2030-03-09', 'WRITTEN_OFF', undefined],
  ['2030-03-09', 'COMPENSATED', undefined],
] as const)('on 10 March, a tool that lasts until %s and is %s is %s', (expireDate, status, expiry) =>
  expect(api.expiryOf({ expireDate, status }, '2030-03-10 23:00')).toBe(expiry),
)

it.each([
  ['扭矩扳手', '已建立工具 GJ', 'SUCCESS'],
  ['气动冲击扳手', '接入失败', 'FAILED'],
])('the warehouse’s page issues a %s, and says %s', async (toolName, outcome, accessStatus) => {
  setClock('2030-03-10 18:00')
  const choice = { workNo: tang.member.workNo, materialNo: codeOf(toolName) }
  const form = await (await backend.request('/development/warehouse')).text()
  // The page must offer both values as choices before they are sent, so the test doesn't post
  // something that a user couldn't select.
  for (const value of Object.values(choice)) expect(form).toContain(`value="${value}"`)
  const body = new URLSearchParams(choice)
  const answer = await backend.request('/development/warehouse', { method: 'POST', body })
  // The form has to follow the outcome, so that the next part can be issued from the same page.
  expect(await answer.text()).toMatch(new RegExp(`${outcome}.*<form`))
  // The newest record stands first. A failed intake is listed as well, with its status.
  expect((await tang(api.getIwmsReceiveRecordsMe, all)).list[0]).toMatchObject({ toolName, accessStatus })
})

describe('a hand-over', () => {
  it('reserves its tools once submitted, and gives them to the receiver and his station', async () => {
    const tool = issue()
    const id = await ma(orders.saveHandoverOrderDraft, handover(tool.instanceNo))
    // A draft reserves nothing, and until it is submitted the receiver can't see it either.
    expect(statusOf(tool)).toBe('IN_USE')
    await refused(tang(orders.getHandoverOrderDetail, { id }), /不存在/)
    await ma(orders.submitHandoverOrder, { id })
    const order = await tang(orders.getHandoverOrderDetail, { id })
    expect(order).toMatchObject({
      fromKeeper: '马超群',
      stationId: orgs.dealer.id,
      totalAmount: 1280,
      status: 'IN_REVIEW',
    })
    // The tool now waits in the hand-over, so no scrap order can take it.
    await refused(scrap(tool.instanceNo), /不是在用状态/)
    // The receiver may read the order he is asked about, but abandoning it is left to the giver.
    // An engineer who isn't involved can't even read it.
    await refused(tang(orders.abandonHandoverOrder, { id }), /不存在/)
    await refused(zheng(orders.getHandoverOrderDetail, { id }), /不存在/)
    // Each call decides one step: first the receiver's, then that of headquarters. Only after the
    // second does the tool move.
    expect(decideApproval(order.orderNo).log.at(-1)!.name).toBe('汤伟')
    expect(decideApproval(order.orderNo).log.at(-1)!.name).toBe('刘洋')
    expect(tools.get(tool.id)).toMatchObject({
      status: 'IN_USE',
      keeperId: tang.member.id,
      stationId: stationOrgs.nanjing.id,
    })
    expect(await historyOf(tool.id)).toEqual(['领用工具', '申请交接给汤伟', '完成交接给汤伟'])
    // The history went along with the tool, so its former keeper can't read it any more.
    await refused(ma(outLogFactory, { busiId: tool.id, busiType: 'TOOL_INSTANCE' }), /不存在/)
  })

  it('ends what its giver was to correct about the tool', async () => {
    const { instanceNo } = issue()
    // Without an argument this approves only the receiver's step. A rejection ends the whole
    // request at once.
    const give = async (end?: 'reject') => {
      const { orderNo } = handovers.get(await ma(orders.createAndSubmitHandoverOrder, handover(instanceNo)))!
      decideApproval(orderNo, end)
      return orderNo
    }
    // Both refused orders concern the same tool, and each leaves its giver one to-do.
    const refusals = [(await scrap(instanceNo)).orderNo]
    decideApproval(refusals[0], 'reject')
    refusals.push(await give('reject'))
    const waiting = () => Promise.all(refusals.map(async condition => (await todosOf(ma, condition)).length))
    expect(await waiting()).toEqual([1, 1])
    // The outer call adds the approval of headquarters that give() leaves open. The tool then has
    // a new keeper, so correcting the old orders makes no sense any more.
    decideApproval(await give())
    expect(await waiting()).toEqual([0, 0])
  })

  it('frees them when rejected or withdrawn, and starts a new approval each time', async () => {
    const tool = issue()
    const id = await ma(orders.createAndSubmitHandoverOrder, handover(tool.instanceNo))
    const first = decideApproval(handovers.get(id)!.orderNo, 'reject')
    expect([handovers.get(id)!.status, statusOf(tool)]).toEqual(['REJECTED', 'IN_USE'])
    await ma(orders.submitHandoverOrder, { id })
    const auditId = handovers.get(id)!.approvalId!
    // A new submission must not reopen the refused request, whose log stays as it was.
    expect(auditId).not.toBe(first.id)
    await ma(initiatorWithdraw, { auditId, remark: '' })
    // A withdrawn order goes back to CREATED and not to REJECTED, and the tool is free either way.
    expect([handovers.get(id)!.status, statusOf(tool)]).toEqual(['CREATED', 'IN_USE'])
  })

  it.each([
    [{ toEmployeeNo: '' }, '请选择被交接人'],
    [{ toEmployeeNo: 'K001200' }, '请选择被交接人'],
    [{ handoverType: '' }, '请选择交接类型'],
    [{ items: [] }, '请选择交接工具'],
  ])('is refused with %o', (more, message) =>
    refused(ma(orders.createAndSubmitHandoverOrder, handover(issue().instanceNo, more)), message),
  )
})

describe('a scrap order', () => {
  // The rows fail at different points: the first two lack a required text or type, the third needs
  // photos because of its type, and the last has a photo that exists only in the browser.
  it.each<[Partial<orders.ScrapForm>, string | RegExp]>([
    [{ scrapType: undefined }, '请选择报废类型'],
    [{ scrapReason: ' ' }, '请输入报废原因'],
    [{ scrapType: 'DAMAGE_SCRAP', attachments: [] }, '损坏报废需上传现场照片'],
    [{ attachments: [{ attachUrlList: ['blob:unsent'] }] }, /^文件未上传成功/],
  ])('is refused with %o', (more, message) => refused(scrap(issue().instanceNo, more), message))

  it('takes the keeper’s own tool only, and keeps it from other orders while in review', async () => {
    const tool = issue()
    await refused(scrap(tool.instanceNo, {}, zheng), /您名下没有工具/)
    // Both orders are saved while the tool is free, so they pass. The lock shows only when they
    // are submitted after a third one has gone into review.
    const saved = await ma(orders.saveHandoverOrderDraft, handover(tool.instanceNo))
    const second = await ma(orders.createScrapOrder, scrapForm(tool.instanceNo))
    const { orderNo } = await scrap(tool.instanceNo)
    await refused(ma(orders.submitScrapOrder, { id: second }), /已有审核中的报废单/)
    await refused(scrap(tool.instanceNo), /已有审核中的报废单/)
    await refused(ma(orders.submitHandoverOrder, { id: saved }), /已有审核中的报废单/)
    // One decision is enough here, as a scrap order has no receiver who must agree first.
    decideApproval(orderNo)
    const { list } = await hq(orders.getScrapOrdersFactory, { ...all, keyword: orderNo })
    // Price and station differ from the false ones in the form, because they come from the
    // catalogue and the keeper.
    expect(list).toMatchObject([{ status: 'WRITTEN_OFF', unitPrice: 1280, stationId: 11 }])
    expect(statusOf(tool)).toBe('SCRAPPED')
  })
})

describe('a count', () => {
  // The flag for all stations is set although the plan names just one; the list must later show it
  // as false.
  const plan = (more?: Partial<counting.InventoryPlan>): counting.InventoryPlan => ({
    inventoryType: '季度盘点',
    dispatchMode: '手动',
    stationIds: [stationOrgs.nanjing.id],
    keeperList: [{ name: '汤伟', employeeNo: tang.member.workNo, stationId: stationOrgs.nanjing.id }],
    mainKeeperName: '刘洋',
    allStationFlag: true,
    planStartDate: '2030-01-02',
    planEndDate: '2030-01-02',
    remark: '',
    ...more,
  })
  async function dispatch() {
    const task = (await hq(counting.createInventoryMainTask, plan()))!
    await hq(counting.dispatchInventoryTask, task)
    // The second dispatch must change nothing. If it made another sub task, the lookup below would
    // find two where it expects one.
    await hq(counting.dispatchInventoryTask, task)
    const { id } = subTasks.only({ mainTaskId: task.id })
    const read = () => tang(counting.getInventorySubTaskDetail, { id })
    const { items, subTaskNo } = await read()
    // Every line starts as a valid one, normal and with a photo, so that a test needs to change
    // only what it is about.
    const lines = items!.map((one): counting.CountedLine => ({
      ...one,
      physicalStatus: '正常',
      photoUrls: [demoPhoto('工具')],
    }))
    return { id, subTaskNo, lines, read, taskNo: task.taskNo }
  }
  // Changes the line in place, so the array that a test sends later contains the change.
  const abnormal = (line: counting.CountedLine, responsibilityType: string) =>
    Object.assign(line, { physicalStatus: '异常', responsibilityType, abnormalDesc: '坏了' })

  // The plan starts on 2 January, so an end on the 1st is one day too early.
  it('can’t end before it starts', () =>
    refused(
      hq(counting.createInventoryMainTask, plan({ planEndDate: '2030-01-01' })),
      '结束日期不能早于开始日期',
    ))

  it('holds the tools that take part, each once and with its proof', async () => {
    // The mask's configuration doesn't take part in counts, whereas the wrench's does.
    const [mask, wrench] = [issue('防护面罩', tang), issue('扭矩扳手', tang)]
    const { id, lines } = await dispatch()
    const named = lines.map(one => one.instanceNo)
    expect([named.includes(mask.instanceNo), named.includes(wrench.instanceNo)]).toEqual([false, true])
    const submit = (items: counting.CountedLine[], by = tang) =>
      by(counting.submitInventorySubTask, { id, items })
    await refused(submit(lines.slice(1)), /每件工具/)
    // The number of lines is right here, but the second tool appears twice and the first is
    // missing, so comparing lengths alone wouldn't notice.
    await refused(submit(lines.with(0, lines[1])), /每件工具/)
    await refused(submit(lines, ma), /不存在/)
    // All complaints come in one message, and they number the line by its place in the whole list,
    // hence 2 for the only difference. A blank explanation counts as none.
    await refused(
      submit(lines.with(1, { ...lines[1], physicalStatus: '异常', photoUrls: [], abnormalDesc: ' ' })),
      '第 2 项工具未上传异常照片\n第 2 个差异项未选择责任类型\n第 2 个差异项未填写异常说明',
    )
    await submit(lines)
    // The lines were only copied for the refused attempts, so the valid ones went through, and a
    // second submission is too late.
    await refused(submit(lines), /已提交/)
  })

  it('drops the tools that have gone since the dispatch, and charges nobody for them', async () => {
    // The two newest tools come last in the count, which the indexes from the end below rely on.
    const [given, scrapped] = [issue('扭矩扳手', tang), issue('扭矩扳手', tang)]
    const { id, lines, read, subTaskNo } = await dispatch()
    const toMa = handover(given.instanceNo, { toEmployeeNo: ma.member.workNo })
    const { orderNo } = handovers.get(await tang(orders.createAndSubmitHandoverOrder, toMa))!
    // The hand-over is decided twice, by its receiver and by headquarters, the scrap order once.
    for (const approval of [orderNo, orderNo, (await scrap(scrapped.instanceNo, {}, tang)).orderNo])
      decideApproval(approval)
    const left = lines.slice(0, -2).map(({ instanceNo }) => ({ instanceNo }))
    expect(await read()).toMatchObject({ items: left, totalToolCount: left.length })

    abnormal(lines.at(-2)!, '人为')
    // Sends the old lines, as a page opened before the change would. Lines of tools that have gone
    // are accepted but dropped, even the one reported as a difference.
    await tang(counting.submitInventorySubTask, { id, items: lines })
    decideApproval(subTaskNo)
    expect(await read()).toMatchObject({ items: left, diffCount: 0 })
    expect(statusOf(given)).toBe('IN_USE')
  })

  it('takes in a tool that its keeper gets after the dispatch', async () => {
    const { instanceNo } = issue('扭矩扳手', ma)
    const { id, lines, read } = await dispatch()
    const toTang = handover(instanceNo, { toEmployeeNo: tang.member.workNo })
    const { orderNo } = handovers.get(await ma(orders.createAndSubmitHandoverOrder, toTang))!
    for (const approval of [orderNo, orderNo]) decideApproval(approval)
    expect((await read()).items!.map(one => one.instanceNo)).toEqual([
      ...lines.map(one => one.instanceNo),
      instanceNo,
    ])
    const submit = (items: object[]) =>
      tang(counting.submitInventorySubTask, { id, items: items as counting.CountedLine[] })
    // The list from before the hand-over lacks the new tool, so it no longer covers what the
    // keeper has.
    await refused(submit(lines), /每件工具/)
    await submit([...lines, { ...lines[0], instanceNo }])
    expect(await read()).toMatchObject({ checkedCount: lines.length + 1 })
  })

  it('waits among the new to-dos once it is refused', async () => {
    const { id, lines, subTaskNo } = await dispatch()
    await tang(counting.submitInventorySubTask, { id, items: lines })
    // The clock moves on between submission and refusal, so that the to-do shows which of the two
    // times it carries.
    setClock('2030-03-01 08:00')
    decideApproval(subTaskNo, 'reject')
    const list = await todosOf(tang, subTaskNo)
    expect(list).toMatchObject([{ submitTime: '2030-03-01 08:00' }])
  })

  it('leaves differences that a compensation and a scrap order close', async () => {
    const { id, lines, read, subTaskNo, taskNo } = await dispatch()
    const todos = async (who: typeof hq, condition: string) => (await todosOf(who, condition)).length
    expect(await todos(tang, subTaskNo)).toBe(1)
    // Only the difference caused by a person leads to a compensation. The other has to be closed
    // by a scrap order.
    abnormal(lines[0], '人为')
    abnormal(lines[1], '非人为')
    await tang(counting.submitInventorySubTask, { id, items: lines })
    // Submitting moves the to-do from the engineer to headquarters.
    expect([await todos(tang, subTaskNo), await todos(hq, subTaskNo)]).toEqual([0, 1])
    decideApproval(subTaskNo)
    expect((await hq(counting.getInventoryMainTasks, { ...all, keyword: taskNo })).list).toMatchObject([
      { status: 'COMPLETED', unclosedDiffCount: 2, allStationFlag: false },
    ])

    // The approved count has just created it, so it is the last one.
    const order = compensations.all().at(-1)!
    // The order of steps is fixed: headquarters approves before the keeper can confirm.
    await refused(tang(orders.confirmCompensationOrder, order), /不是待确认状态/)
    await hq(orders.approveCompensationOrder, order)
    await refused(ma(orders.confirmCompensationOrder, order), /不存在/)
    // Headquarters can see the order, so the refusal is about the role, while the other engineer
    // doesn't find it at all.
    await refused(hq(orders.confirmCompensationOrder, order), /待负责人确认/)
    await tang(orders.confirmCompensationOrder, order)
    expect((await historyOf(order.toolId)).slice(-4)).toEqual([
      '盘点异常',
      '发起赔偿',
      '审批赔偿',
      '确认赔偿',
    ])
    // The confirmed compensation closes one of the two differences.
    expect(await read()).toMatchObject({ unclosedDiffCount: 1, diffClosureStatus: 'PENDING' })
    const { orderNo } = await scrap(lines[1].instanceNo, {}, tang)
    // A scrap order in review counts as processing, and only its approval closes the difference.
    expect(await read()).toMatchObject({ diffClosureStatus: 'PROCESSING' })
    decideApproval(orderNo)
    // The number of differences stays at 2; only the open ones fall to 0.
    expect(await read()).toMatchObject({ diffCount: 2, unclosedDiffCount: 0, diffClosureStatus: 'CLOSED' })
  })

  // After the order that is approved first, a row holds the final status of the scrap order, of
  // the compensation and of the tool, and a text found where the loser was stopped.
  it.each([
    ['scrap order', 'WRITTEN_OFF', 'ENDED', 'SCRAPPED', '赔偿终止'],
    ['compensation', 'ABANDONED', 'COMPLETED', 'COMPENSATED', '报废终止'],
  ])(
    'of a lost tool that was to be scrapped, the %s alone counts if approved first',
    async (first, ...ends) => {
      // The demo data may have compensations waiting already. The same number at the end shows
      // that this test leaves none open.
      const others = compensations.all(one => one.status === 'PENDING_APPROVAL').length
      const { id, lines, subTaskNo } = await dispatch()
      // The scrap order is in review before the count reports the loss, so both ways are open at
      // the same time.
      const order = await scrap(lines[0].instanceNo, {}, tang)
      abnormal(lines[0], '人为')
      await tang(counting.submitInventorySubTask, { id, items: lines })
      decideApproval(subTaskNo)
      const compensation = compensations.all().at(-1)!
      const approve = () => hq(orders.approveCompensationOrder, compensation)
      if (first === 'compensation') {
        await approve()
        // The approval alone stops the scrap order, before the keeper has confirmed. He must still
        // do so for the compensation to reach COMPLETED.
        expect(approvals.get(scraps.get(order.id)!.approvalId)!.log.at(-1)!.comment).toContain(ends[3])
        await tang(orders.confirmCompensationOrder, compensation)
      } else {
        decideApproval(order.orderNo)
        // The written-off tool has ended the compensation, so approving it comes too late.
        await refused(approve(), /已终止/)
        expect((await historyOf(order.toolId)).at(-1)).toContain(ends[3])
      }
      expect([scraps.get(order.id)!.status, compensations.get(compensation.id)!.status]).toEqual(
        ends.slice(0, 2),
      )
      expect(tools.get(order.toolId)!.status).toBe(ends[2])
      expect(compensations.all(one => one.status === 'PENDING_APPROVAL')).toHaveLength(others)
    },
  )

  it('charges for a tool once, and stops its hand-over', async () => {
    // Both counts are dispatched before either is submitted, so the same tool stands first in
    // both.
    const counts = [await dispatch(), await dispatch()]
    const { instanceNo } = counts[0].lines[0]
    // The tool is reserved by a hand-over at the time it is reported, which must not keep it from
    // being charged.
    const id = await tang(
      orders.createAndSubmitHandoverOrder,
      handover(instanceNo, { toEmployeeNo: ma.member.workNo }),
    )
    for (const count of counts) {
      abnormal(count.lines[0], '人为')
      await tang(counting.submitInventorySubTask, { id: count.id, items: count.lines })
    }
    for (const { subTaskNo } of counts) decideApproval(subTaskNo)
    const tool = tools.only({ instanceNo })
    // The second approved count finds the tool already charged and adds no further compensation.
    expect(compensations.all(one => one.toolId === tool.id)).toHaveLength(1)
    const { orderNo } = handovers.get(id)!
    decideApproval(orderNo)
    // The receiver has agreed, but the final approval would give away a tool that is being paid
    // for, so it fails.
    expect(() => decideApproval(orderNo)).toThrow('赔偿')
    decideApproval(orderNo, 'reject')
    // A rejection normally frees a tool. Here it must leave COMPENSATING in place, or the open
    // compensation would lose its tool.
    expect(statusOf(tool)).toBe('COMPENSATING')
  })
})

// The first time lies just after New Year, where a slip in the bounds of a year or a month would
// show.
it.each(['2030-01-01 00:30', '2030-07-15 10:00'])(
  'the figures and scores follow from the records on %s',
  async time => {
    setClock(time)
    // Takes the total of the list and not its length, so the size of a page doesn't matter.
    const total = async (status?: string) =>
      (await hq(api.getToolInstanceListFactory, { ...all, status })).total
    const totalTools = sum(await Promise.all(['IN_USE', 'PENDING_HANDOVER', 'COMPENSATING'].map(total)))
    const inUseTools = await total('IN_USE')
    // The ratio is a percentage with one decimal: 7 of 9 gives 778 after rounding, and so 77.8.
    expect((await hq(scores.getDashboardOverview)).statistics).toMatchObject({
      totalTools,
      inUseTools,
      inUseRatio: Math.round((1000 * inUseTools) / totalTools) / 10,
      expireWarnings: (await total('SOON')) + (await total('OVERDUE')),
    })
    for (const one of await hq(scores.getStationAssessmentIndicators, { year: 2028 })) {
      const weighted = scores.indicators.reduce(
        (sum, { field, weight }) => sum + (one[field] * weight) / 100,
        0,
      )
      // The margin leaves room for a total rounded to one decimal, which can be off by 0.05.
      expect(Math.abs(one.totalScore - weighted)).toBeLessThan(0.06)
      expect(one.totalScore > 0).toBe(one.stationName !== stationOrgs.wenzhou.name)
    }
  },
)

it('compares the number of tools with the end of last month', async () => {
  setClock('2030-02-10 10:00')
  const change = async () => (await hq(scores.getDashboardOverview)).statistics!.monthOverMonth
  const before = await change()
  const old = [issue(), issue()]
  // Both new tools count at once, as the figure compares now with the end of last month.
  expect(await change()).toBe(before + 2)
  setClock('2030-03-10 10:00')
  // At the end of February the two old tools were there, and now they are gone, which makes -2.
  // The third was taken in and scrapped within March, so it adds nothing.
  for (const { instanceNo } of [...old, issue()]) decideApproval((await scrap(instanceNo)).orderNo)
  expect(await change()).toBe(-2)
})

it('gives an engineer nothing of another station, whatever he asks for', async () => {
  // The station belongs to another engineer than the caller.
  const stationId = stationOrgs.nanjing.id
  expect(await ma(getFranchiseeEngineers)).toMatchObject([{ franchiseeId: orgs.dealer.id }])
  // Reading with a foreign station gives empty results instead of a refusal. Only the attempt to
  // change a foreign tool below is refused.
  expect(await ma(scores.getStationAssessmentIndicators, { stationId })).toEqual([])
  expect(await ma(scores.getEngineerAssessmentIndicators, { stationId })).toEqual([])
  expect((await ma(counting.getInventorySubTasks, { ...all, stationId })).total).toBe(0)
  expect((await ma(api.getToolInstanceListMe, { ...all, stationId })).total).toBe(0)
  await refused(
    ma(api.updateStorageLocation, { id: issue('扭矩扳手', zheng).id, storageLocation: '我的柜子' }),
    /不存在/,
  )
})

const scoresOfTang = async () =>
  (await hq(scores.getEngineerAssessmentIndicators, {})).find(
    one => one.domainAccount === tang.member.domainAccount,
  )!

it('lowers no score for a count before its last day is over', async () => {
  const before = await scoresOfTang()
  const { id: _, ...count } = subTasks.all(one => one.keeperId === tang.member.id).at(-1)!
  // The copy of the plan ends today, so its last day is still running.
  const { id: mainTaskId } = mainTasks.insert({
    ...mainTasks.get(count.mainTaskId)!,
    planEndDate: timeText(now()).slice(0, 10),
  })
  // The unfinished count must not lower the score yet.
  subTasks.insert({ ...count, mainTaskId, createTime: timeText(now()), status: 'PENDING' })
  expect(await scoresOfTang()).toEqual(before)
  // Once the last day has passed, the same count is overdue and lowers the rate.
  mainTasks.update(mainTaskId, { planEndDate: '2020-01-01' })
  expect((await scoresOfTang()).inventoryCompleteRate).toBeLessThan(before.inventoryCompleteRate)
})

it('lowers no score while an approval is awaited', async () => {
  const before = await scoresOfTang()
  const { instanceNo } = issue('扭矩扳手', tang)
  const toEmployeeNo = ma.member.workNo
  const id = await tang(orders.createAndSubmitHandoverOrder, handover(instanceNo, { toEmployeeNo }))
  const { id: _, ...order } = compensations.only({ status: 'PENDING_APPROVAL' })
  // The compensation is dated 20 days back, so that even a long wait for approval is shown not to
  // count against the keeper.
  const createTime = timeText(dayjs(now()).subtract(20, 'day'))
  compensations.insert({ ...order, keeperId: tang.member.id, createTime })
  expect(await scoresOfTang()).toEqual(before)
  // The refusal ends the wait, and from then on the hand-over counts as one that wasn't completed.
  decideApproval(handovers.get(id)!.orderNo, 'reject')
  expect((await scoresOfTang()).handoverCompleteRate).toBeLessThan(before.handoverCompleteRate)
})

it("begins a year with the former one's scores, and counts expired tools as not renewed", async () => {
  const ask = async () => (await hq(scores.getStationAssessmentIndicators, {}))[0]
  setClock('2029-12-31 10:00')
  const before = await ask()
  // The score must be below the maximum, or the comparison across the new year could pass with
  // plain full marks.
  expect(before.accountConsistencyRate).toBeLessThan(100)
  setClock('2030-01-01 10:00')
  // On the first day the new year gives the same scores as the day before, not empty or perfect
  // ones.
  expect(await ask()).toEqual(before)
  // By 2036 the tools of this station are past their service life and none has been replaced, so
  // the rate is 0.
  setClock('2036-01-01 10:00')
  expect((await ask()).renewTimelyRate).toBe(0)
  // One tool scrapped before its expiry raises the rate above 0, while the expired ones keep it
  // below 100.
  await scrap(issue().instanceNo)
  expect((await ask()).renewTimelyRate).toBeGreaterThan(0)
  expect((await ask()).renewTimelyRate).toBeLessThan(100)
})
