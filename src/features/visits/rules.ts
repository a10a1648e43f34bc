import { unanswered, type ContactInfo } from '@/api/customerBook'
import { mayBuy, visitStatuses, visitTypes, type VisitAddress, type VisitRecord } from '@/api/visits'
import type { Check } from '@/utils/checks'
import { isEmpty } from '@/utils/form'
import { isPhoneNumber } from '@/utils/phoneNumbers'

// The checks of a visit's cards. The user is told the first that fails.

/** If several rows are wrong, the user is told about the last one. */
const lastRowFirst = <Row>(rows: Row[], checksOf: (row: Row, position: number) => Check[]) =>
  rows
    .map((row, index) => checksOf(row, index + 1))
    .toReversed()
    .flat()

export const placeChecks = (
  { province, provinceName, address }: VisitAddress,
  region: string,
  street: string,
): Check[] => [
  [!province && !provinceName, region],
  [isEmpty(address), street],
]

export const customerChecks = ({ visitType, customerId }: VisitRecord): Check[] => [
  [visitType === visitTypes.cold && !customerId, '请创建客户'],
]

export const personChecks = (visit: VisitRecord): Check[] => [
  ...customerChecks(visit),
  [visit.visitType !== visitTypes.innerWork && !visit.intervieweeName, '请选择拜访对象'],
]

/** A visit with a customer's voice needs no next steps, unless they are `always` required. */
export function nextStepsChecks(visit: VisitRecord, always = false): Check[] {
  if ((visit.customerSound === 1 && !always) || visit.nextVisit === 0) return []
  const isByPhone = Number(visit.nextVisitType) === visitTypes.phone
  return [
    [visit.nextVisit === unanswered, '请选择是否下次拜访'],
    [!visit.nextVisitType, '请选择拜访方式'],
    [!visit.nextVisitTime, '请选择计划拜访时间'],
    [!isByPhone && !visit.nextVisitGoalList.length, '请选择计划拜访目的'],
    [isEmpty(visit.nextStepsContent), '请填写下一步具体措施'],
    [isByPhone && isEmpty(visit.nextPlanResult), '请输入计划拜访内容'],
  ]
}

export const expenseChecks = (
  { hasExpense, visitExpenseList }: VisitRecord,
  isDetailed: boolean,
): Check[] => [
  [isDetailed && hasExpense === 1 && !visitExpenseList.length, '请添加费用'],
  ...lastRowFirst(visitExpenseList, ({ expenseType, expenseContent, amount, remark }, nth) => [
    [!expenseType && !expenseContent?.item?.itemId, `请选择费用${nth}的费用类型`],
    [isEmpty(amount), `请输入费用${nth}的金额`],
    [isEmpty(remark), `请输入费用${nth}的费用说明`],
  ]),
]

/** Until the visit ends, the user needn't answer whether the customer wants to buy, except by phone and in version 1. */
export function requirementChecks(visit: VisitRecord, isVersionOne = false): Check[] {
  const { buyWill, intention, visitType, status } = visit
  const { intentionTruckRef: trucks, competitivenessFlag, visitCompetitiveness } = intention
  const mayWait = !isVersionOne && visitType !== visitTypes.phone && status === visitStatuses.started
  if (buyWill === unanswered && !intention.id) return [[!mayWait, '请选择购车意愿']]
  if (buyWill === 0 || buyWill === mayBuy) return []
  return [
    [!intention.predictBuyTime, '请选择购车时间'],
    [trucks.length && competitivenessFlag === unanswered, '请选择竞品信息', '是否有竞品'],
    ...lastRowFirst(competitivenessFlag === 1 ? visitCompetitiveness : [], ({ brand, policy }) => [
      [isEmpty(brand), '请输入竞品品牌'],
      [isEmpty(policy), '请输入竞品政策'],
    ]),
    ...lastRowFirst(trucks, ({ predictBuyCarId, buyNum }) => [
      [!predictBuyCarId, '请选择车型'],
      [isEmpty(buyNum), '请输入车型数量', '台数'],
      [Number(buyNum) < 1, '输入车型数量不能少于1', '台数'],
    ]),
  ]
}

/** For a person's contact, only name and phone are required. */
export const contactChecks = (contact: ContactInfo, isPerson: boolean): Check[] => [
  [isEmpty(contact.name), '请输入联系人姓名'],
  [isEmpty(contact.phone), '请输入联系人电话'],
  [!isPhoneNumber(contact.phone), '请输入正确的联系人电话'],
  [!isPerson && contact.tel && !isPhoneNumber(contact.tel), '请输入正确的联系人其他电话'],
  [!isPerson && !contact.sex, '请选择联系人性别'],
  [!isPerson && isEmpty(contact.position), '请输入联系人职务'],
  [!isPerson && !contact.decisionType, '请选择联系人决策类型'],
]
