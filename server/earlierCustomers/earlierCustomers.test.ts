/*
 * Checks the earlier pages' calls against today's customer book, through the same requests that
 * the pages make. The first group runs once for each of the three books, and the later tests cover
 * masking, mergers, rules of single books and the passage through the stages. They count on the
 * demo data being fresh for each test: two of them merge the same demo customer away, and others
 * expect him in his third stage.
 */
import { describe, expect, test } from 'vitest'
import { demoCustomerId as id, postCustomerMy, type EarlierSave } from '@/api/earlierCustomers'
import { internationalBook } from '@/api/gcustomer/crm'
import { getActivity } from '@/api/marketing/activity'
import { salesBook } from '@/api/marketing/crm'
import { tenantBook } from '@/api/tenantMarketing/crm'
import { cast } from '@server/core/cast'
import { internationalCast } from '@server/gcustomer/cast'
import { mergeInto } from '@server/marketing/customerBook/merging'
import { isCompleted } from '@server/marketing/visits/visits'
import { tenantCast } from '@server/tenantMarketing/cast'
import { person, refusal } from '@server/testing'
import { earlierBooks } from './books'

/**
 * One page big enough to hold a whole list, so that lengths can be compared.
 */
const all = { pageNum: 1, pageSize: 100_000_000 }
const seller = person(cast.salesperson)

/**
 * The indexes rely on earlierBooks being in the order sales, international, tenant. Each actor has
 * to be someone who may change the demo customer in his book.
 */
const markets = [
  ['sales', salesBook, cast.salesperson, earlierBooks[0]],
  ['international', internationalBook, internationalCast.representative, earlierBooks[1]],
  ['tenant', tenantBook, tenantCast.officer, earlierBooks[2]],
] as const

describe.each(markets)('in the %s book', (_, book, actor, earlier) => {
  const ask = person(actor)
  const load = () => ask(book.getCustomerDetail, { id })
  // Sends the whole loaded record with the changes laid over it, as a page does, so that just
  // these fields differ from the stored state.
  const put = async (changes: Partial<EarlierSave>) =>
    ask(book.putCustomerMy, { ...(await load()), ...changes })

  test('a save writes what the old pages edit, and leaves the rest of today’s customer', async () => {
    const before = await ask(book.companyDetail, { id })
    await put({ remark: '改过', orgTrade: '5', orgSale: '1', labels: [] })
    // The level is compared apart, as text, because a save may turn a number into a string.
    const { level, ...kept } = before
    const after = await ask(book.companyDetail, { id })
    // The JSON round trip drops undefined keys, which toMatchObject would otherwise want to find
    // in the result.
    expect(after).toMatchObject({ ...JSON.parse(JSON.stringify(kept)), remark: '改过', labels: [] })
    expect(String(after.level)).toBe(String(level))
    // The empty object stands for a second source of whatever content. As array lengths must
    // agree, this also shows that no source got lost.
    expect(await load()).toMatchObject({ orgTrade: '5', sources: [{ activityName: expect.any(String) }, {}] })
  })

  test.each([
    [{ name: '随手写的' }, '公司名称不能修改'],
    [{ orgName: '随手写的' }, '公司名称不能修改'],
    [{ address: '别处' }, '公司地址不能修改'],
    [{ sources: [{ source: '4', bizId: 999_999 }] }, '活动不存在'],
  ])('refuses %o', async (changes, message) => {
    // The changed remark goes along in each case to show that a refused save leaves nothing
    // behind, even when the refusal comes as late as the check of the sources.
    expect(await refusal(put({ ...changes, remark: '改过' }))).toBe(message)
    const { remark, fixed } = await load()
    expect(remark).not.toBe('改过')
    // A refused field other than the sources has to be listed in `fixed`, so that the page can
    // lock it beforehand.
    expect(['sources', ...fixed!]).toContain(Object.keys(changes)[0])
  })

  test('a company’s number stays when today’s page is saved, which has none', async () => {
    const { name, customerCate } = await ask(book.companyDetail, { id })
    await put({ phone: '13900007777' })
    // Today's page sends a company with an empty phone, which mustn't wipe the number entered on
    // the earlier page.
    await ask(book.editCustomer, { id, name, customerCate, phone: '' })
    expect((await load()).phone).toBe('13900007777')
  })

  test('a form makes a person here, named after the company if need be', async () => {
    // The form still carries the demo customer's id, which creation ignores. The empty fullAddress
    // makes the server put the address together from its parts.
    const form = { ...(await load()), name: '', orgName: '新来的车队', phone: '13900001111', fullAddress: '' }
    await ask(postCustomerMy, form)
    const { list } = await ask(book.getCustomerList, { nameOrPhone: '新来的车队', ...all })
    expect(list).toMatchObject([{ customerCate: '3', phone: '13900001111' }])
    // The creation call is shared by the books, so this makes sure that exactly one of them
    // received the customer.
    expect(
      earlierBooks.filter(one => one.market.customers.find(({ name }) => name === '新来的车队')),
    ).toHaveLength(1)

    const { id } = list[0]
    // The old fullAddress is sent back beside the new street, and has to be rebuilt instead of
    // kept. The dot in the pattern demands that something, such as the city, stands before the
    // street.
    await ask(book.putCustomerMy, { ...(await ask(book.getCustomerDetail, { id })), address: '东门1号' })
    expect((await ask(book.companyDetail, { id })).fullAddress).toMatch(/.东门1号$/)

    // A blank phone counts as changed, and for a person it fails the book's phone check.
    const withoutPhone = { ...(await ask(book.getCustomerDetail, { id })), phone: ' ' }
    expect(await refusal(ask(book.putCustomerMy, withoutPhone))).toBe('请输入正确的手机号')
  })

  test('the timeline has every visit, with a code for the purchase time', async () => {
    const { list } = await ask(book.getIntentionVisitResult, { source: 'customer', bizId: id, ...all })
    expect(list.length).toBeGreaterThan(0)
    expect(list).toHaveLength(earlier.visits.visits.all(one => one.customerId === id).length)
    // Up to three digits or nothing at all may stand here, so '12' passes and a full date doesn't.
    for (const row of list) expect(String(row.predictBuyTime)).toMatch(/^\d{0,3}$/)
  })

  test('the activities can be chosen', async () => {
    expect((await ask(getActivity, all)).total).toBeGreaterThan(0)
  })
})

test('a colleague reads masked numbers, and changes nothing', async () => {
  const colleague = person(cast.secondSalesperson)
  const customer = await colleague(salesBook.getCustomerDetail, { id })
  const { phone, wechatNum, decisionMakers, sources } = customer
  for (const number of [phone, wechatNum, decisionMakers[0].phone, sources[1].referrerPhone])
    expect(number).toContain('***')
  // He sends back the masked record just as he got it, and the right to change the customer is
  // checked before its contents.
  expect(await refusal(colleague(salesBook.putCustomerMy, customer))).toBe('您无权修改该客户')
  expect(await refusal(colleague(salesBook.competFinish, { id }))).toBe('您无权修改该客户')
})

test('a timeline tells what was said at a visit that a replacement card has ended', async () => {
  const { visits } = earlierBooks[0].visits
  const visit = visits.find(one => one.customerId === id && isCompleted(one))!
  // With both remark fields gone, visitContent is the one text left for the timeline to show.
  visits.update(visit.id, { visitedRemark: undefined, visitedRemarkMap: undefined, visitContent: '谈到换车' })
  const { list } = await seller(salesBook.getIntentionVisitResult, { bizId: id, ...all })
  expect(list.find(row => row.id === visit.id)!.visitedRemark).toBe('谈到换车')
})

test('a contact who is corrected on today’s page is corrected among the decision makers, who outlive a merger', async () => {
  const { name, customerCate, contactInfos = [] } = await seller(salesBook.companyDetail, { id })
  const makers = async (of = id) =>
    (await seller(salesBook.getCustomerDetail, { id: of })).decisionMakers.map(one => one.phone)
  const [first, ...others] = contactInfos
  expect(await makers()).toContain(first.phone)
  const corrected = { ...first, phone: '13705709906' }
  await seller(salesBook.editCustomer, { id, name, customerCate, contactInfos: [corrected, ...others] })
  // The order has to stay as well: the corrected contact keeps the first place.
  expect(await makers()).toEqual(['13705709906', ...others.map(one => one.phone)])

  const { market } = earlierBooks[0]
  // The target belongs to the same salesperson, so that he can still read it after the merger.
  const into = market.customers.find(one => one.id !== id && one.accountId === cast.salesperson.memberId)!
  mergeInto(market, into.id, market.customers.get(id)!)
  expect(await makers(into.id)).toContain('13705709906')
})

test('what today’s rules would silently undo is refused', async () => {
  const abroad = person(internationalCast.representative)
  const graded = await abroad(internationalBook.getCustomerDetail, { id })
  expect(await refusal(abroad(internationalBook.putCustomerMy, { ...graded, level: '4' }))).toBe(
    '客户等级由系统评定，不能修改',
  )
  expect(graded.fixed).toContain('level')

  const assistant = person(tenantCast.colleague)
  const shared = earlierBooks[2].market.customers.only({ name: '杭州宏泰钢铁有限公司' })
  const tenant = await assistant(tenantBook.getCustomerDetail, { id: shared.id })
  // The same assistant may change the remark but not the address, which belongs to the head
  // fields. The helper answers 'taken' for a call that wasn't refused.
  expect(await refusal(assistant(tenantBook.putCustomerMy, { ...tenant, remark: '可以' }))).toBe('taken')
  expect(await refusal(assistant(tenantBook.putCustomerMy, { ...tenant, address: '别处' }))).toBe(
    '只有责任人可以修改客户的基本信息',
  )
})

describe('the stages', () => {
  // workStageId can stay at 1 because the server goes by the round's own moves.
  const move = (stageSort: number) =>
    refusal(seller(salesBook.changWorkStage, { id, stageSort, workStageId: 1 }))

  test('move one at a time, back only without done work, and end at the sixth', async () => {
    expect(await seller(salesBook.stageStatistics, { id })).toMatchObject({ stageSort: 3, workItemNum: 2 })
    // The second entry is the second stage, which the demo round entered one week after its start
    // and left a week later.
    expect((await seller(salesBook.customerWorkItem, { customerId: id }))[1].remainTime).toBe(7)
    // From the third stage, five is two steps away, and going back to two is barred by the one
    // item done there.
    expect([await move(5), await move(2)]).toEqual(['每次只能移动一个阶段', '请取消所有已完成的工作'])
    // The step from four back to three is allowed, since nothing was done in the fourth stage.
    for (const to of [4, 3, 4, 5, 6]) expect(await move(to)).toBe('taken')
    expect(await move(7)).toBe('已经是最后一个阶段')
  })

  test('a finished round is locked, and filed with its demand and competitors under one code', async () => {
    expect(await refusal(seller(salesBook.historyWork, { id }))).toBe('请先完成阶段工作')
    await seller(salesBook.competFinish, { id })
    expect(await move(4)).toBe('阶段工作已完成，请开启新阶段')
    await seller(salesBook.historyWork, { id })

    const [{ code, history }, older] = await seller(salesBook.historyWorkItem, { id })
    // The five completions of the demo round, by stage. Stages without done work are left out.
    expect(history.map(one => one.workItems.length)).toEqual([2, 2, 1])
    const codes = [{ code }, { code: older.code }]
    expect(await seller(salesBook.customerDemand, { customerId: id })).toMatchObject(codes)
    expect((await seller(salesBook.competitiveness, { customerId: id, ...all })).list).toMatchObject(codes)

    const fresh = await seller(salesBook.getCustomerDetail, { id })
    // A new round has no moves yet, so its stage is 0 here, and it has no findings.
    expect([fresh.stageSort, fresh.workFinish, fresh.procurements]).toEqual([0, 0, undefined])
    expect(await refusal(seller(salesBook.competFinish, { id }))).toBe('请至少选择一个工作项')
  })

  test('follow a customer that is merged into another', async () => {
    const { market } = earlierBooks[0]
    const into = market.customers.find(one => one.id !== id && one.accountId === cast.salesperson.memberId)!
    mergeInto(market, into.id, market.customers.get(id)!)
    expect(await seller(salesBook.getCustomerDetail, { id: into.id })).toMatchObject({
      stageSort: 3,
      sources: [{}, {}],
    })
    // The filed round moves along with the open one.
    expect(await seller(salesBook.historyWorkItem, { id: into.id })).toHaveLength(1)
  })
})
