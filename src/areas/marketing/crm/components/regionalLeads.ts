import type { RegionalLead } from '@/api/marketing/regionalLeadPool'
import { messageOf, type ServerError } from '@/api/operation'
import { handOver } from '@/kit/page/handOver'
import type { Tone } from '@/runtime/pages'

export const leadSearchHint = '可根据线索编号、线索名称和手机号进行搜索'

const tones: Record<number, Tone> = { 10: 'red', 20: 'amber', 30: 'green', 50: 'green' }
export const stateOf = ({ clueStatus, clueStatusName }: RegionalLead) => ({
  text: clueStatusName,
  tone: tones[clueStatus] ?? 'grey',
})

export const getAccountLabel = ({ name = '', domainAccount }: { name?: string; domainAccount?: string }) =>
  domainAccount ? `${name}（${domainAccount}）` : name

/** The visits' server says in `causeMessage` what went wrong. */
export const visitFailure = (error: ServerError) => error.causeMessage || messageOf(error, '网络超时')

/** The lead that the picker hands to the form of a new visit. */
export const xiansuoData = handOver<Pick<RegionalLead, 'clueNum' | 'clueName' | 'cluePhone'>>('xiansuoData')
