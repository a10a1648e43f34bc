import { stages } from '@/api/digitalMarketing/leads'
import { revisitTypes } from '@/api/digitalMarketing/revisits'

/** The lead to call: a row of any list, or the lead of the follow-up form. */
export interface Callee {
  id: string
  clueId?: string
  name: string
  phone?: string
  followStatus: number
  visitType?: number
  channelParentName?: string
}

/** The codes of the scripts for revisits, beside those of the stages. Calls to hotline leads use `second`. */
export const revisitScripts = { first: 100, second: 110 }

const sharedScripts = { [stages.assigned]: stages.firstCall, [stages.signed]: stages.closing }

function scriptsFor({ visitType, followStatus }: Callee) {
  if (visitType) return visitType === revisitTypes.first ? revisitScripts.first : revisitScripts.second
  return sharedScripts[followStatus] ?? followStatus
}

export const talkQueryOf = (lead: Callee, isInForm: boolean) => ({
  followStatus: scriptsFor(lead),
  customerName: lead.name,
  ...(isInForm ? { clueSource: lead.channelParentName } : { clueId: lead.clueId ?? lead.id }),
})
