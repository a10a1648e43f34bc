/*
 * Follows company tools through their life: set up by headquarters, counted, compensated, handed
 * over, scrapped, located and compared between stations. Headquarters, a keeper in Nanjing and an
 * engineer take turns, with `backend.decide` standing in for the approvers. Several stories refuse
 * one request through `refuseOnce` and repeat the same step, then ask the API whether the retry
 * left a single record. The tests look up instance numbers and totals at run time where they
 * depend on the demo data.
 */
import { cast, expect, spare, test, type Backend, type Phone } from '@e2e/support'
import * as counting from '@/api/toolManagement/inventory'
import { getScrapOrdersMe } from '@/api/toolManagement/orders'
import { getToolInstanceListFactory, getToolInstanceListMe, isRetired } from '@/api/toolManagement/tools'
import { stationStaff } from '@server/stations/cast'

const root = '/serviceStation/toolManagement'
const all = { pageNum: 1, pageSize: 500 }
const [tang] = stationStaff.nanjing.engineers
/**
 * A file that the server already serves, so lines submitted through the API can carry a photo
 * without an upload.
 */
const photo = '/shopApiPrefix/files/photo-5bel5YW3.svg'

/**
 * The HTTP status is 200 and the refusal lies in the body's `code`, so the page has to look at the
 * body to notice it. The rule is used up after one request, and the next try is answered normally.
 */
const refuseOnce = (backend: Backend, path: string) =>
  backend.rule({ path, status: 200, body: { code: 1 }, times: 1 })
/**
 * The filter `instanceNo` is given a tool's name by the callers here. The first tool in use is
 * taken, and the result is undefined if there is none.
 */
const toolOf = async (backend: Backend, instanceNo: string) =>
  (await backend.as(tang)(getToolInstanceListMe, { ...all, instanceNo, status: 'IN_USE' })).list[0]
/**
 * Hidden figures are left out, so that one with the same label on a page out of sight can't be
 * read by mistake.
 */
const figure = (phone: Phone, label: string) =>
  phone.page.locator('.figure', { hasText: label }).filter({ visible: true }).locator('b')

test('headquarters makes a part a tool, and switches it off', async ({ phone, page, backend }) => {
  await phone.signIn(cast.headquarters)
  await phone.openTile('总部工具管理')
  await phone.tap('工具配置')
  // The base for the count further down: eight kinds now, nine after the new one is saved.
  await expect(phone.text('共 8 种工具')).toBeVisible()
  await phone.tap('+ 新增')
  await phone.tap('保存')
  await phone.expectToast('请先选择物料')
  await refuseOnce(backend, '/materials')
  await phone.fill({ '搜索物料编码 / 名称': '绝缘' })
  await phone.expectToast('搜索失败')
  // A failed search must not leave an empty list open. Typing one more character below starts the
  // next search, which is answered.
  await expect(page.getByRole('listbox')).toHaveCount(0)
  await phone.fill({ '搜索物料编码 / 名称': '绝缘鞋' })
  await page.getByRole('option', { name: '绝缘鞋' }).click()
  await phone.pick('工具分类', '防护类')
  // Nobody typed this: the one year is filled in once the category is chosen.
  await expect(phone.row('使用年限')).toContainText('1年')
  await phone.tap('保存')
  await phone.expectToast('保存成功')
  await expect(phone.text('共 9 种工具')).toBeVisible()

  await phone.card('绝缘鞋').click()
  await phone.tap('停用该工具')
  await phone.answer('确认停用')
  await phone.expectToast('已停用')
  await phone.pressBack()
  await phone.tab('停用').click()
  // One kind was switched off already, and the one just stopped makes two.
  await expect(phone.text('共 2 种工具')).toBeVisible()
  await expect(phone.card('绝缘鞋')).toBeVisible()
})

// The first half is headquarters' part and the second the keeper's. It ends with the sheet back in
// the keeper's hands after the rejection, with his entries kept.
test('a count is dispatched once, put aside, submitted and rejected', async ({ phone, page, backend }) => {
  spare('lost', 'makes a try fail itself')
  const tasks = async () => (await backend.as(cast.headquarters)(counting.getInventoryMainTasks, all)).total
  const before = await tasks()
  await phone.signIn(cast.headquarters, `${root}/toolManagement/inventory/index`)
  await phone.tap('新建')
  // The stations load after the page opens, so this waits for them; otherwise the refusal below
  // could come from a list that is still empty.
  await expect(phone.button('展开南京江宁直服站')).toBeVisible()
  await phone.tap('创建并下发')
  await phone.answer('请选择盘点范围及子任务负责人')
  await phone.tap('展开南京江宁直服站')
  await page.getByRole('checkbox', { name: '汤伟' }).click()
  await phone.tap('创建并下发')
  await phone.answer('请填写盘点负责人')
  await phone.fill({ 盘点负责人: '刘洋' })
  // Set after the two refusals of the form itself, so that the single use is spent on the first
  // complete try.
  await refuseOnce(backend, '/dispatch')
  for (const outcome of ['下发失败', '下发成功']) {
    await phone.tap('创建并下发')
    await phone.answer('确认下发季度盘点任务？')
    await phone.expectToast(outcome)
  }
  // Creating and dispatching are separate calls, so a refused dispatch can leave a created task
  // behind. One task more, not two, shows that the second try went on with it.
  expect(await tasks()).toBe(before + 1)

  await phone.signIn(tang, `${root}/myTool/inventory/index`)
  await phone.card('待执行').click()
  await phone.expectPage(`${root}/myTool/inventory/new`)
  await phone.tap('提交')
  await expect(phone.dialog('提交失败')).toContainText('第 1 项工具未上传实物照片')
  await phone.answer('提交失败')
  // Marks the first tool as abnormal, which brings up the type of responsibility and the
  // description.
  await page.getByRole('switch').first().click()
  await phone.pick('责任类型', '非人为')
  // The percent sign is part of the check: the text must come back unchanged from the saved draft
  // and again after the rejection.
  await phone.fill({ 异常说明: '棘轮 100% 卡死' })
  const lines = await page.getByRole('switch').count()
  for (let line = 0; line < lines; line++) {
    await phone.addFromAlbum(phone.button('添加照片').nth(line))
    await expect(phone.button('照片 1')).toHaveCount(line + 1)
  }
  await phone.tap('暂存')
  await phone.expectToast('已暂存')
  await phone.pressBack()
  await phone.card('待执行').click()
  await expect(phone.field('异常说明')).toHaveValue('棘轮 100% 卡死')
  await phone.tap('提交')
  await phone.answer('确认提交')
  await phone.expectToast('已提交')
  await phone.expectPage(`${root}/myTool/inventory/index`)

  await backend.decide('汤伟的工具盘点表', 'reject')
  await phone.tab('已驳回').click()
  await phone.card('已驳回').click()
  await phone.expectPage(`${root}/myTool/inventory/new`)
  // A rejected sheet opens for editing with the earlier entries, so the keeper needn't count anew.
  await expect(phone.field('异常说明')).toHaveValue('棘轮 100% 卡死')
})

// Count and differences are set up through the API, as the story before covers the forms. The page
// is used from the compensation on, which headquarters approves before the keeper confirms.
test('a difference that a person has caused is closed by a compensation', async ({ phone, backend }) => {
  const [hq, keeper] = [backend.as(cast.headquarters), backend.as(tang)]
  // The counting is limited to one keeper, so a single subtask arises and can be taken from the
  // list below without a search.
  const task = (await hq(counting.createInventoryMainTask, {
    inventoryType: '专项盘点',
    dispatchMode: '手动',
    stationIds: [],
    keeperList: [{ name: tang.name, employeeNo: `K00${tang.memberId}`, stationId: tang.orgId }],
    mainKeeperName: '刘洋',
    allStationFlag: false,
    planStartDate: '2030-01-01',
    planEndDate: '2030-01-31',
    remark: '',
  }))!
  await hq(counting.dispatchInventoryTask, task)
  const [{ id }] = (await keeper(counting.getInventorySubTasks, { ...all, mainTaskId: task.id })).list
  // The first tool becomes the lost one, and the rest are reported as normal, so there is one
  // difference to close.
  const [lost, ...others] = (await keeper(counting.getInventorySubTaskDetail, { id })).items!
  // An abnormal line caused by a person leads to a compensation. The spread keeps the line's other
  // fields as the server gave them.
  const items: counting.CountedLine[] = [
    { ...lost, physicalStatus: '异常', responsibilityType: '人为', abnormalDesc: '遗失', photoUrls: [photo] },
    ...others.map(one => ({ ...one, physicalStatus: '正常' as const, photoUrls: [photo] })),
  ]
  await keeper(counting.submitInventorySubTask, { id, items })
  await backend.decide('汤伟的工具盘点表')

  // Read before and after the compensation: the same card must change from 差异未关闭 to 已关闭.
  async function headquartersReads(closure: string) {
    await phone.signIn(cast.headquarters, `${root}/toolManagement/inventory/index`)
    await phone.card(task.taskNo).click()
    await expect(phone.card('有差异')).toContainText(closure)
  }
  // The button and the question it raises share their words, so one argument serves both. The
  // tool's name narrows the keeper's cards to the case of this test.
  async function act(button: string, done: string) {
    await phone.card('汤伟').filter({ hasText: lost.toolName }).click()
    await phone.tap(button)
    await phone.answer(button)
    await phone.expectToast(done)
  }
  await headquartersReads('差异未关闭')
  await phone.open(`${root}/common/compensation/index`, { type: 'factory' })
  await act('审批通过', '已审批')
  await phone.signIn(tang, `${root}/common/compensation/index`, { type: 'me' })
  await act('确认赔偿', '已确认')
  await phone.open(`${root}/myTool/index`)
  // The keeper's confirmation must reach the tool itself, not just the compensation record.
  await expect(phone.card(lost.instanceNo)).toContainText('已赔偿')
  await headquartersReads('已关闭')
})

test('a tool is handed over from its detail', async ({ phone, backend }) => {
  const { instanceNo } = await toolOf(backend, '扭矩扳手')
  await phone.signIn(tang)
  await phone.openTile('我的工具')
  await phone.card(instanceNo).click()
  await phone.tap('申请交接')
  await phone.tap('提交')
  await phone.expectToast('请选择被交接人')
  await phone.tap('施永康')
  // The present holder isn't offered as the one to take the tool over.
  await expect(phone.button('汤伟')).toHaveCount(0)
  await phone.tap('提交')
  await phone.expectToast('请选择交接类型')
  await phone.pick('交接原因', '离职')
  await phone.tap('提交')
  await phone.expectToast('提交成功')
  await phone.expectPage(`${root}/common/toolQuery/detail`)
  await expect(phone.card('扭矩扳手')).toContainText('待交接')
  // While the handover is pending, no further request can be started for the same tool.
  await expect(phone.button(/^申请/)).toHaveCount(0)

  // The order passes two approvals in turn, and the tool changes hands after the second.
  await backend.decide('汤伟的工具交接单')
  await backend.decide('汤伟的工具交接单')
  await phone.pressBack()
  // Waits for another tool to show first; on a list that hasn't loaded yet, the zero below would
  // prove nothing.
  await expect(phone.card('数字万用表').first()).toBeVisible()
  await expect(phone.card(instanceNo)).toHaveCount(0)
  await phone.signIn(stationStaff.nanjing.engineers[1], `${root}/myTool/index`)
  await phone.card(instanceNo).click()
  await expect(phone.text('完成交接给施永康')).toBeVisible()
})

test('a scrap order is made once, submitted again and withdrawn', async ({ phone, page, backend }) => {
  spare('lost', 'makes a try fail itself')
  spare('restart', 'begins the form anew, and what it has saved lies among the drafts')
  const { instanceNo } = await toolOf(backend, '扭矩扳手')
  // Returns the statuses of the scrap orders found for the tool, so one comparison checks both
  // their state and their number.
  const held = async () =>
    (await backend.as(tang)(getScrapOrdersMe, { ...all, keyword: '扭矩扳手' })).list.map(one => one.status)
  await phone.signIn(tang, `${root}/common/scrap/index`, { type: 'me' })
  await phone.tap('+ 新建')
  await phone.fill({ 输入实例编码或名称搜索: '扭矩' })
  await page.getByRole('option', { name: instanceNo }).click()
  await phone.pick('报废类型', '损坏报废')
  await phone.fill({ 报废原因: '误差超过 10%' })
  await phone.tap('提交')
  await phone.expectToast('损坏报废需上传现场照片')
  await phone.addFromAlbum()
  // The submission is refused once after the form is complete, so the order may already be saved
  // when the page reports the failure.
  await refuseOnce(backend, '/submit')
  for (const outcome of ['提交审批失败', '已提交']) {
    await phone.tap('提交')
    await phone.expectToast(outcome)
  }
  // A single entry shows that the second try submitted the same order instead of adding another.
  expect(await held()).toEqual(['IN_REVIEW'])

  await phone.card(instanceNo).click()
  await expect(phone.text('误差超过 10%')).toBeVisible()
  await backend.decide('汤伟的工具报废单', 'reject')
  // The decision was made outside the page, which learns of it through this button; 重新提交 is tapped
  // after that.
  await phone.tap('同步状态')
  await phone.expectToast('已同步')
  await phone.tap('重新提交')
  await phone.expectToast('已重新提交')
  // Still one entry: submitting again reuses the rejected order.
  expect(await held()).toEqual(['IN_REVIEW'])
  // More than one card can bear this instance number, so state and place pick out the one meant.
  await phone.card(instanceNo).filter({ hasText: '审核中' }).filter({ hasText: '南京' }).click()
  await phone.tap('撤回')
  await phone.answer('确认撤回该报废申请？')
  await phone.expectToast('已撤回')
  await expect(phone.card(instanceNo)).toContainText('已创建')
})

test('an engineer finds his overdue tools, their places and his requisitions', async ({ phone }) => {
  await phone.signIn(cast.engineer, `${root}/myTool/index`)
  const overdue = Number(await figure(phone, '已超期').textContent())
  // Keeps the comparison below from being met by an empty list. A figure that isn't a number
  // becomes `NaN` and fails here too.
  expect(overdue).toBeGreaterThan(0)
  await figure(phone, '已超期').click()
  await expect(phone.card('到期：')).toHaveCount(overdue)
  await phone.card('绝缘手套').click()
  // Typed with a space on either side. The toast must show the place without them, while the
  // spaces inside stay.
  await phone.fill({ 存放位置: ' 服务车 2 号箱 ' })
  await phone.tap('保存')
  await phone.expectToast('存放位置已更新为：服务车 2 号箱')
  await phone.pressBack()
  await phone.card('到期：').filter({ hasText: '绝缘手套' }).click()
  // Opened anew from the list, so the value comes from what was saved and not from the field left
  // behind.
  await expect(phone.field('存放位置')).toHaveValue('服务车 2 号箱')

  await phone.open(`${root}/common/iwms/index`, { type: 'me' })
  // `as const` makes each row a pair of text and number; without it both would have the type
  // `string | number`.
  for (const [row, tools] of [
    ['部分失败', 2],
    ['岗位配备', 5],
  ] as const) {
    await phone.card(row).click()
    // The count takes in tools still waiting for their instance number as well as those already
    // set up: two for the first requisition and five for the second.
    await expect(phone.card('实例编码准备中').or(phone.card('已建立'))).toHaveCount(tools)
    await phone.pressBack()
  }
})

test('headquarters compares its stations, and an engineer can’t', async ({ phone, backend }) => {
  spare('once', 'makes a load fail itself')
  const hq = backend.as(cast.headquarters)
  await refuseOnce(backend, 'dashboard/overview')
  await phone.signIn(cast.headquarters, `${root}/toolManagement/index`)
  await phone.expectToast('获取总览数据失败')
  // Accepts either wording of the button that loads the page again.
  await phone.tap(/重试|重新加载/)
  const { list } = await hq(getToolInstanceListFactory, all)
  // Retired tools don't count towards the total. The list is one page of 500, so the comparison
  // holds while there are no more tools than that.
  await expect(figure(phone, '全站工具总数')).toHaveText(String(list.filter(tool => !isRetired(tool)).length))
  await phone.card('南京江宁直服站').click()
  await phone.card('汤伟').click()
  await expect(phone.text('南京江宁直服站 · 直服工程师')).toBeVisible()

  const { id, storageLocation } = await toolOf(backend, '扭矩扳手')
  await phone.open(`${root}/common/toolQuery/detail`, { type: 'factory', id })
  await expect(phone.text(storageLocation)).toBeVisible()
  // Headquarters can read the place but not change it. The place is awaited first, so the missing
  // button isn't due to a page still loading.
  await expect(phone.button('保存')).toHaveCount(0)

  await phone.open(`${root}/toolManagement/assessment/index`)
  await phone.tab('2025年度').click()
  const row = phone.card('广州黄埔直服站')
  // Remembered from the list before the station is opened, so that both pages are held against
  // each other and not against a fixed score.
  const score = await row.locator('.figure b').textContent()
  await row.click()
  await expect(phone.card('编码')).toContainText('2025年度')
  await expect(phone.page.locator('.total .score').filter({ visible: true })).toHaveText(score!)

  await phone.signIn(cast.engineer, `${root}/toolManagement/assessment/index`)
  // Given an array, `toHaveText` checks the number of cards too: the engineer must see one card,
  // that of his own centre.
  await expect(phone.card('综合评分')).toHaveText([/岚川销售服务中心/])
  // Opens another station's page directly by its id: the server's refusal must show, and none of
  // that station's staff.
  await phone.open(`${root}/toolManagement/assessment/station`, { stationId: tang.orgId })
  await phone.expectToast('您没有该操作的权限')
  await expect(phone.card('汤伟')).toHaveCount(0)
})
