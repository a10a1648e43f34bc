import type { RegionalLead } from '@/api/marketing/regionalLeadPool'
import { messageOf, type ServerError } from '@/api/operation'
import { stored } from '@/device/storage'

export const leadSearchHint = '可根据线索编号、线索名称和手机号进行搜索'

export const getAccountLabel = ({ name = '', domainAccount }: { name?: string; domainAccount?: string }) =>
  domainAccount ? `${name}（${domainAccount}）` : name

/** The visits' server says in `causeMessage` what went wrong. */
export const visitFailure = (error: ServerError) => error.causeMessage || messageOf(error, '网络超时')

/** The lead that the picker hands to the form of a new visit. */
export const xiansuoData = stored<Pick<RegionalLead, 'clueNum' | 'clueName' | 'cluePhone'>>('xiansuoData', {
  until: 'restart',
})
