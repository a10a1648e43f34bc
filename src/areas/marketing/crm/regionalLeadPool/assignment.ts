import { partition } from 'es-toolkit'
import { clueStatuses, hasCustomer, type RegionalLead } from '@/api/marketing/regionalLeadPool'

export const isAssignable = (lead: Pick<RegionalLead, 'clueStatus'>) =>
  lead.clueStatus !== clueStatuses.closed

export function batchQuestion(leads: Pick<RegionalLead, 'clueStatus'>[]) {
  const [withCustomer, without] = partition(leads, one => hasCustomer(one.clueStatus))
  return [
    `您已选中${leads.length}条线索`,
    without.length && `${without.length}条待跟进/跟进中线索（仅转移线索归属人）`,
    withCustomer.length &&
      `${withCustomer.length}条已转客户/已成交线索（转移线索的同时同步转移关联客户归属）`,
    '请确认是否将这些线索进行分配？',
  ]
    .filter(Boolean)
    .join('，')
}
