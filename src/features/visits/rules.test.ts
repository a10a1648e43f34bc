import { expect, test, vi } from 'vitest'
import type { VisitRecord } from '@/api/visits'
import { firstWrong, type Check } from '@/utils/checks'
import { mergeData } from '@/utils/mergeUtil'
import { emptyPlan, newVisitChecks } from './plan'
import { contactChecks, expenseChecks, nextStepsChecks, requirementChecks } from './rules'
import { composedSummary, blankVisit, isPastCorrection } from './visitRecord'

const visit = (fields: object): VisitRecord => mergeData(fields, { ...blankVisit(), visitType: 1, status: 2 })
const trucks = (...intentionTruckRef: object[]) => ({
  buyWill: 1,
  intention: { predictBuyTime: '2027-01', intentionTruckRef },
})
const next = { nextVisit: 1, nextVisitTime: '2027-01-01 09:00:00' }
const detailedCosts = (one: VisitRecord) => expenseChecks(one, true)
const olderRequirement = (one: VisitRecord) => requirementChecks(one, true)

test.each<[(visit: VisitRecord) => Check[], object, string | undefined]>([
  [nextStepsChecks, { customerSound: 1 }, undefined],
  [nextStepsChecks, { ...next, nextVisitType: '1' }, '请选择计划拜访目的'],
  [nextStepsChecks, { ...next, nextVisitType: '2' }, '请填写下一步具体措施'],
  [nextStepsChecks, { ...next, nextVisitType: '2', nextStepsContent: '报价' }, '请输入计划拜访内容'],
  [detailedCosts, { hasExpense: 1 }, '请添加费用'],
  [detailedCosts, { visitExpenseList: [{}, { expenseType: 1, amount: 5 }] }, '请输入费用2的费用说明'],
  [requirementChecks, {}, undefined],
  [requirementChecks, { status: 3 }, '请选择购车意愿'],
  [olderRequirement, {}, '请选择购车意愿'],
  [requirementChecks, trucks({}, { predictBuyCarId: 'A', buyNum: 0 }), '输入车型数量不能少于1'],
])('the check of case %#', (checksOf, fields, message) => {
  expect(firstWrong(checksOf(visit(fields)))).toBe(message)
})

test.each([
  ['+8613705711111', true, undefined],
  ['0571-8888888', false, '请选择联系人性别'],
  ['12705711111', true, '请输入正确的联系人电话'],
])('the contact with %s, a person: %s', (phone, isPerson, message) => {
  expect(firstWrong(contactChecks({ name: '钱卫东', phone }, isPerson))).toBe(message)
})

test.each([
  [1, '请选择客户名称'],
  [4, '请选择当前位置省市区'],
  [5, undefined],
])('a plan of type %i with only a date', (visitType, message) => {
  const plan = emptyPlan(visitType)
  plan.address.actTime = '2027-01-01 09:00:00'
  expect(firstWrong(newVisitChecks(plan))).toBe(message)
})

test.each([
  ['2026-05-06 00:10:00', '2026-05-07 12:00:00', false],
  ['2026-05-06 18:30:00', '2026-05-07 12:00:01', true],
  ['', '2026-05-07 12:00:01', false],
])('ended at "%s", a visit is locked at %s: %s', (actTime, time, isLocked) => {
  vi.setSystemTime(time)
  expect(isPastCorrection(visit({ status: 3, endAddress: { actTime } }))).toBe(isLocked)
})

test('composes the summary of all cards', () => {
  const told = visit({
    visitContents: {
      items: [
        { itemId: 1, item: '洽谈' },
        { itemId: '4', item: '其他', input: '看车' },
      ],
    },
    transport: { transportScale: 20, transportDesc: '缺十台' },
    customerBlockList: [
      { blockDesc: '补能慢', hasResolved: 1, actualResolveCase: '建站' },
      { blockDesc: '首付高', resolveCase: '租赁' },
      { blockDesc: '路远' },
    ],
    dealRequest: '送保养',
  })
  expect(composedSummary(told).split('\n')).toEqual([
    '活动内容：洽谈,其他：+ (看车)',
    '运力情况：运力规模每年20万吨，缺十台；',
    '客户痛点1补能慢；实际解决方案建站。',
    '客户痛点2首付高；解决方案是租赁。',
    '客户痛点3路远；解决方案是。',
    '成交条件诉求：送保养；',
  ])
})
