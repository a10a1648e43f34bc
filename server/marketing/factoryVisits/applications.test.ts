/*
 * Tests applications for company visits through the API, from draft through approval to feedback,
 * with the to-dos and customer data that depend on them. The tests take a demo application by its
 * status: 100 is a draft, 200 is in approval, 300 was rejected and 400 has passed. They change a
 * copy or the stored record, call the operations as different people, and then read the
 * application again to see what the server made of it.
 */
import { expect, it } from 'vitest'
import { customerCates } from '@/api/customerBook'
import { salesBook } from '@/api/marketing/crm'
import * as api from '@/api/marketing/returnToCompanyInspection'
import { cast } from '@server/core/cast'
import { decideApproval, person, refused, todosOf } from '@server/testing'
import { salesCast } from '@server/marketing/cast'
import { customerWith } from '@server/marketing/customerBook/customers'
import { mergeInto } from '@server/marketing/customerBook/merging'
import { salesMarket } from '@server/marketing/salesCustomers'
import { customersOf } from './companies'
import type { Application } from './kinds'
import { applications } from './records'

/**
 * The salesperson owns the demo applications used here, the manager may look at them, and the
 * second salesperson is a colleague without access.
 */
const [chen, zhou, li] = [cast.salesperson, cast.provinceManager, cast.secondSalesperson].map(person)

/**
 * Returns a deep copy, so a test can spoil its draft without touching the stored record. The API
 * takes ids as text while the collection counts in numbers, hence the conversion. There must be a
 * demo application of that status.
 */
function demo(status: Application['status']): api.BackCompanyInspection & { id: string } {
  const application = applications.find(one => one.status === status)!
  return { ...structuredClone(application), id: String(application.id) }
}

it('keeps status and approved amounts its own, and counts what exceeds the standard', async () => {
  const draft = demo('100')
  // The approved amount and the status 400 below are values a client may send but not decide. The
  // draft has to come back with status 100 and no approved amount.
  draft.budgetList[0].approvedAmount = '9999'
  await chen(api.saveBackCompanyInspection, { ...draft, status: '400' })
  const { status, budgetList } = await zhou(api.detailBackCompanyInspection, draft)
  expect(status).toBe('100')
  // An excess of 500 on 1600 means that the standard allows 1100 for this item.
  expect(budgetList[0]).toMatchObject({ applyAmount: '1600', overAmount: '500', approvedAmount: '' })
  // At a banquet, the escort counts, too.
  expect(budgetList[1]).toMatchObject({ budgetItemName: '宴请', applyAmount: '1000', overAmount: '' })
  // An empty excess, not "0", marks an item that stays within its standard or has none.
  expect(budgetList[3]).toMatchObject({ budgetItemName: '酒水', overAmount: '' })
})

it('goes from draft to approval and back, and to a rejection', async () => {
  const draft = demo('100')
  // Reads from the server each time, since `draft` is a local copy that keeps its first status.
  const read = () => chen(api.detailBackCompanyInspection, draft)
  await chen(api.submitBackCompanyInspection, draft)
  await chen(api.cancelBackCompanyInspection, draft)
  expect((await read()).status).toBe('100')
  // Submits a second time to show that taking an application back leaves it fit for another round.
  await chen(api.submitBackCompanyInspection, draft)
  const { inspectionNo } = await read()
  decideApproval(inspectionNo, 'reject', { comment: '陪同人数过多' })
  expect(await read()).toMatchObject({ status: '300', rejectedReason: '陪同人数过多' })
  // A function, since the same search has to find the to-do after the rejection and nothing after
  // the next submission.
  const toCorrect = () => todosOf(chen, inspectionNo)
  expect(await toCorrect()).toMatchObject([{ title: expect.stringContaining('被驳回') }])
  await chen(api.submitBackCompanyInspection, draft)
  expect(await toCorrect()).toEqual([])
})

it('asks how an approved visit went once it is over, and leads back to what was told', async () => {
  const { inspectionNo } = applications.find(one => one.status === '400')!
  // Other to-dos may carry the same number, so the kind is compared as well.
  const feedbacks = async (queryType: 'MY_PENDING' | 'MY_FINISH') =>
    (await todosOf(chen, inspectionNo, queryType)).filter(one => one.bizTypeDesc === '回司考察反馈')
  const asked = await feedbacks('MY_PENDING')
  expect(asked).toMatchObject([{ appUrl: expect.stringContaining(`feedback?id=${inspectionNo}`) }])
  // The id is the inspection number here, the same value that the link of the to-do carries.
  await chen(api.saveInspectionFeedback, {
    id: inspectionNo,
    hasReimbursement: '1',
    expenseList: [{ name: '酒店', amount: '860', isCustom: false }],
    surveyAnswers: Array(8).fill('satisfied'),
    suggestion: '',
  })
  expect(await feedbacks('MY_PENDING')).toEqual([])
  // Once answered, the to-do moves to the finished ones and keeps its link, so the feedback can be
  // opened again.
  expect(await feedbacks('MY_FINISH')).toMatchObject([{ appUrl: asked[0].appUrl }])
})

it('names a guest as the customer book does by now, until the visit is over', async () => {
  // Two visits are compared that differ in whether they are over. The next lines give both the
  // same visitors, so both start with the same phone number.
  const [waiting, over] = [demo('200'), demo('400')]
  const [{ companyId, phone: former }] = waiting.visitorList
  applications.update(Number(over.id), { visitorList: waiting.visitorList })
  const record = await chen(salesBook.companyDetail, { id: companyId! })
  // Only the contact with the former number changes; the others go back as they were, because the
  // whole record is saved.
  const contactInfos = record.contactInfos!.map(one =>
    one.phone === former ? { ...one, phone: '13905711234' } : one,
  )
  await chen(salesBook.editCustomer, { ...record, contactInfos })
  const phoneIn = async ({ id }: { id: string }) =>
    (await chen(api.detailBackCompanyInspection, { id })).visitorList[0].phone
  // The waiting visit follows the customer book, while the one that is over keeps the number it
  // had.
  expect(await phoneIn(waiting)).toBe('13905711234')
  expect(await phoneIn(over)).toBe(former)
})

it("offers a fleet's contact with his own decision type", async () => {
  const { list } = await chen(api.visitorList, { name: '', pageNum: 1, pageSize: 100 })
  // Joins the type's number with its name, so both are checked together. A fleet's contact has
  // type 0 with the name 车队长, while a contact in a scene has type 2 with 影响者.
  const typesIn = (category: string) =>
    list
      .filter(one => one.customerCate === category)
      .flatMap(({ contactInfos }) => contactInfos.map(one => `${one.decisionType} ${one.decisionTypeName}`))
  expect(typesIn(customerCates.fleet)).toContain('0 车队长')
  expect(typesIn(customerCates.scene)).toContain('2 影响者')
})

it('leads from a request to its application until that is deleted', async () => {
  const draft = demo('100')
  // Submitting creates the request, and taking it back makes the application a draft again, which
  // its owner may delete. The request is there throughout.
  await chen(api.submitBackCompanyInspection, draft)
  await chen(api.cancelBackCompanyInspection, draft)
  // Finds the request by the end of its link, which holds the id of the application.
  const leading = async () =>
    (await todosOf(chen, '', 'MY_CREATE')).filter(one =>
      one.appUrl?.endsWith(`applicationDetail?id=${draft.id}`),
    )
  expect(await leading()).toHaveLength(1)
  await chen(api.deleteBackCompanyInspection, draft)
  expect(await leading()).toEqual([])
})

// Each row names an operation, the status it meets, the caller and the code. The owner gets 409
// where the status forbids the operation. Others get 404, as if the application didn't exist; that
// includes the manager, who can read this draft but not save it.
it.each([
  ['saves what is in approval', api.saveBackCompanyInspection, '200', chen, 409],
  ['submits what has passed', api.submitBackCompanyInspection, '400', chen, 409],
  ['deletes what was rejected', api.deleteBackCompanyInspection, '300', chen, 409],
  ['copies a draft', api.copyBackCompanyInspection, '100', chen, 409],
  ['takes back what has passed', api.cancelBackCompanyInspection, '400', chen, 409],
  ["saves a draft of the manager's people", api.saveBackCompanyInspection, '100', zhou, 404],
  ["reads a colleague's draft", api.detailBackCompanyInspection, '100', li, 404],
] as const)('refuses whoever %s', (_, operation, status, who, code) =>
  expect(who(operation as typeof api.saveBackCompanyInspection, demo(status))).rejects.toMatchObject({
    code,
  }),
)

// Makes the administrator the owner of a draft. The branch head is told that there is no such
// application, and the owner's own deletion then has to succeed, or the test fails.
it("leaves an administrator's draft to him alone, though he works in no branch", async () => {
  const { id } = demo('100')
  applications.update(Number(id), { ownerId: salesCast.administrator.memberId })
  await refused(person(cast.branchHead)(api.deleteBackCompanyInspection, { id }), '申请单不存在')
  await person(salesCast.administrator)(api.deleteBackCompanyInspection, { id })
})

/**
 * Changes the draft in place. The result is ignored, so an assignment, a push or a delete can
 * stand as a single expression.
 */
type Spoil = (draft: api.BackCompanyInspection) => unknown
const entry = (draft: api.BackCompanyInspection, name: string) =>
  draft.itineraryList.find(one => one.itineraryTypeName === name)!

// Each row pairs the expected message with one change that makes the draft invalid. Numbers in
// messages count from 1: adding an empty company to the draft's single one is reported as company
// 2. The main guest appears twice, since both none and two are refused.
it.each<[string, Spoil]>([
  ['请输入意向购车台数', ({ basicInfo }) => (basicInfo.intentionCarNum = '0')],
  ['请选择接待费顶级类型', ({ basicInfo }) => (basicInfo.visitType = 2)],
  ['请选择来访公司2', ({ basicInfo }) => basicInfo.customerList.push({ customerName: '' })],
  ['请选择来访公司1', ({ basicInfo }) => (basicInfo.customerList[0].customerId = '')],
  [
    '别家不是您的客户',
    ({ basicInfo }) => basicInfo.customerList.push({ customerId: '0', customerName: '别家' }),
  ],
  ['该公司已添加', ({ basicInfo }) => basicInfo.customerList.push(basicInfo.customerList[0])],
  ['返程时间不能早于抵达时间', ({ basicInfo }) => (basicInfo.returnTime = '2000-01-01')],
  [
    '请填写第1位来访人员的职称',
    ({ visitorList }) => Object.assign(visitorList[0], { gender: 0, position: '' }),
  ],
  ['请设置一位主宾', ({ visitorList }) => Object.assign(visitorList[0], { decisionType: 0, isMainGuest: 0 })],
  ['请设置一位主宾', ({ visitorList }) => visitorList.push({ ...visitorList[0] })],
  ['请选择酒店其他说明', draft => (entry(draft, '酒店住宿').isBookHotel = 0)],
  ['请选择用餐类型', draft => delete entry(draft, '用餐').mealType],
  ['请添加晚宴安排', draft => (entry(draft, '用餐').dinnerList = [])],
  ['请选择午宴2餐厅', draft => entry(draft, '用餐').lunchList!.push({ lunchMealTime: '2030-01-01' })],
  [
    '午宴时间 2030-01-01 已存在',
    draft => (entry(draft, '用餐').lunchList = [1, 2].map(() => ({ lunchMealTime: '2030-01-01' }))),
  ],
  ['请选择试驾车型', draft => (entry(draft, '参观').isTestDrive = 1)],
  [
    '请输入其他活动类型',
    draft => Object.assign(entry(draft, '后续行程'), { subsequentTripType: 2, activityTypeName: '其他' }),
  ],
  ['请填写正确的金额格式', ({ budgetList }) => (budgetList[0].applyAmount = 'abc')],
  ['请输入新增费用的项目名称', ({ budgetList }) => budgetList.push({ budgetItem: 0 })],
])('refuses a submission with "%s"', async (message, spoil) => {
  // An unchanged draft can be submitted, as other tests show, so the refusal comes from the
  // spoiled field.
  const draft = demo('100')
  spoil(draft)
  await refused(chen(api.submitBackCompanyInspection, draft), message)
})

it('copies a visit that is over without its days', async () => {
  // Takes the last of the passed applications, whereas `demo` would take the first.
  const { id } = applications.all(one => one.status === '400').at(-1)!
  const copyId = await chen(api.copyBackCompanyInspection, { id: String(id) })
  const copy = await chen(api.detailBackCompanyInspection, { id: copyId })
  // The days are emptied both in the basic data and in the itinerary, while the escort and the
  // company's order records are carried over.
  expect(copy).toMatchObject({ arriveTime: '', returnTime: '', accompanyLeader: '王海涛' })
  expect(copy.itineraryList[0].arrivalDate).toBe('')
  expect(copy.customerList[0].orderRecordList).toEqual(
    applications.get(id)!.basicInfo.customerList[0].orderRecordList,
  )
})

it('stores no negative amount, neither in a draft nor in the feedback, and none that is no number', async () => {
  const draft = demo('100')
  // Even a draft, which may be incomplete, is refused with a negative amount.
  draft.budgetList[0].applyAmount = '-1'
  await refused(chen(api.saveBackCompanyInspection, draft), '预算金额不能小于0')
  const withExpense = (amount: string) =>
    chen(api.saveInspectionFeedback, {
      id: demo('400').id,
      hasReimbursement: '1',
      expenseList: [{ name: '酒店', amount, isCustom: false }],
      surveyAnswers: Array(8).fill('satisfied'),
      suggestion: '',
    })
  // The feedback answers a negative amount and a malformed one alike. The comma in "12,5" makes it
  // no number.
  for (const amount of ['-1', '12,5']) await refused(withExpense(amount), '请填写正确的金额格式')
})

it('keeps the visitors of a company that is renamed or merged, also for a page opened before', async () => {
  const draft = demo('100')
  // This id stays in the local draft through the renaming and the merging, as it would on a page
  // opened before.
  const [{ customerId }] = draft.basicInfo.customerList
  const customer = customerWith(salesMarket, customerId)
  // Collects the names of all companies and that of the first visitor's company, since both places
  // have to follow a change.
  const shown = async () => {
    const { customerList, visitorList } = await chen(api.detailBackCompanyInspection, draft)
    return [...customerList.map(one => one.customerName), visitorList[0].companyName]
  }
  salesMarket.customers.update(customer.id, { name: '更名后的车队' })
  expect(await shown()).toEqual(['更名后的车队', '更名后的车队'])

  // The other customer belongs to the same salesperson, so the submission isn't refused for a
  // foreign customer after the merge.
  const other = customersOf(chen.member.id).find(one => one.id !== customer.id)!
  mergeInto(salesMarket, other.id, customerWith(salesMarket, customerId))
  // Sends the old id of a customer that has been merged away. The server has to accept it and show
  // the name of the customer that remains.
  await chen(api.submitBackCompanyInspection, draft)
  expect(await shown()).toEqual([other.name, other.name])
})
