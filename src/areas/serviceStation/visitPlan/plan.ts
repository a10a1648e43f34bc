import type { StationVisitItem, VisitAddress } from '@/api/serviceStation/visitPlan'
import { regionFields } from '@/areas/serviceStation/components/districts'
import { stored } from '@/device/storage'
import { codes } from '@/utils/codes'

declare module '@/runtime/emitter' {
  interface AppEvents {
    'visit-plan-detail-item-add': StationVisitItem
    'visit-plan-detail-item-update': StationVisitItem
    'visit-plan-update-addr': VisitAddress
    'visit-plan-list-update': void
  }
}

/** The visit that the plan hands to the form. */
export const planDetail = stored<StationVisitItem>('planDetail', { until: 'switchOrg' })

export const statuses = codes([
  [1, '已保存', 'blue'],
  [2, '审批中', 'amber'],
  [3, '已通过', 'green'],
  [4, '已驳回', 'red'],
  [5, '已撤回', 'grey'],
])

export const blankAddress = (): VisitAddress => ({
  ...regionFields([]),
  address: '',
})

export const failed = '网络超时'
