import type { ServerError } from '@/api/operation'
import { isToCustomer, visitTypes, type Goal, type NewVisit, type VisitRecord } from '@/api/visits'
import type { Modal } from '@/runtime/feedback'
import type { Check } from '@/utils/checks'
import { isEmpty } from '@/utils/form'
import { placeChecks } from './rules'
import { emptyAddress, interviewee, withFullAddress } from './visitRecord'

const { phone, innerWork, cold } = visitTypes

/** Returns the form of a new visit. */
export const emptyPlan = (visitType: number) => ({
  visitType,
  customerId: '' as VisitRecord['customerId'],
  customerName: '',
  customerCate: '' as VisitRecord['customerCate'],
  contactInfos: [] as VisitRecord['contactInfos'],
  owner: true,
  ...interviewee(),
  /** `actTime` is the time of the visit. */
  address: { ...emptyAddress(), addressType: 'plan' },
  goalList: [{ goal: visitType === cold ? '初次建立联系' : '' }] as Goal[],
  planResult: '',
})

/** A visit that is being planned. */
export type Plan = ReturnType<typeof emptyPlan>

export const goalCheck = ({ visitType, goalList }: Plan): Check => [
  visitType !== phone && (!goalList.length || goalList.some(one => isEmpty(one.goal))),
  '拜访目的不能为空',
]

export function newVisitChecks(plan: Plan): Check[] {
  const { visitType, address } = plan
  return [
    [isToCustomer(visitType) && !plan.customerId, '请选择客户名称'],
    [!address.actTime, '请选择拜访日期'],
    ...(visitType === cold ? [] : placeChecks(address, '请选择当前位置省市区', '请填写详细地址')),
    [visitType === phone && isEmpty(plan.planResult), '请填写计划拜访内容'],
    [visitType === phone && !plan.intervieweeName, '请选择联系人'],
    goalCheck(plan),
  ]
}

/** Returns the request that creates the planned visit. */
export function requestOf(plan: Plan): NewVisit {
  const { visitType, goalList, customerId, customerName, intervieweeName, intervieweePhone, planResult } =
    plan
  const request = { visitType, version: 3, goalList, address: withFullAddress(plan.address) }
  if (visitType === cold) return { ...request, address: { actTime: plan.address.actTime } }
  if (visitType === innerWork) return request
  return { ...request, customerId, customerName, intervieweeName, intervieweePhone, planResult }
}

/** Returns the messages while a plan is sent and after a failure. Any failure but a plain refusal opens a dialog. */
export const sendingPlan = (modal: (notice: Modal) => Promise<unknown>) => ({
  loading: '加载中',
  failed: ({ code, message, causeMessage }: ServerError) =>
    code === 400
      ? message || '网络超时'
      : modal({
          title: message || '提示',
          content: causeMessage || (message ? '' : '网络超时'),
          confirmText: '我知道了',
          showCancel: false,
        }),
  done: '拜访创建成功',
  leaveAfter: 300,
})
