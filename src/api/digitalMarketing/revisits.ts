import { get, ok200, post, type Page, type Paging } from '@/api/operation'
import type { Check } from '@/utils/checks'
import type { CodeOf } from '@/utils/codes'
import { isBareMobile } from '@/utils/phoneNumbers'
import { longestNote } from './leads'

/** A buyer is called back twice. */
export const revisitTypes = { first: 1, second: 2 } as const
export type VisitType = CodeOf<typeof revisitTypes>

export const revisitStatuses = { untried: 0, missed: 1, done: 2 } as const

export interface RevisitRow {
  /** The lead's id. */
  id: string
  name: string
  phone: string
  intentionCarTypeName?: string
  salesName?: string
  remark?: string
  nextVisitTime?: string
  visitType: VisitType
  visitStatus: CodeOf<typeof revisitStatuses>
  overdue: number
}

/** `tabType`: 1 first revisits, 2 second ones, 3 overdue; none for all. */
const revisitsAt = (path: string) =>
  get<{ tabType?: number | ''; source: 1; nameOrPhone?: string } & Paging, Page<RevisitRow>>(path, ok200)
export const queryMyRevisitList = revisitsAt('api/dmcrm/app/v1/query-my-revisit-list')
/** The revisits of the whole store. */
export const queryRevisitList = revisitsAt('api/dmcrm/app/v1/query-revisit-list')

export interface RevisitCall {
  visitType: VisitType
  phoneConnected: 0 | 1
  nextVisitTime?: string | null
  /** 1: satisfied. */
  evaluation?: 0 | 1
  remark?: string
  recommendName?: string
  recommendPhone?: string
  /** A type's id, or that and its sub-type's, joined by ",". */
  problemType?: string
  problemTypeName?: string
  feedback?: string
}

/** Whoever is satisfied with his truck is asked at last whom he would recommend it to. */
export const isAskedToRecommend = ({ visitType, evaluation }: Partial<RevisitCall>) =>
  visitType === revisitTypes.second && evaluation === 1
export const isMalformed = (phone?: string) => Boolean(phone) && !isBareMobile(phone)

const isNote = (text = '') => Boolean(text.trim()) && text.length <= longestNote

export const revisitChecks = (call: Partial<RevisitCall>): Check[] => [
  [call.phoneConnected === undefined, '请选择回访电话是否接通'],
  [call.phoneConnected === 1 && call.evaluation === undefined, '请选择客户评价'],
  [call.phoneConnected === 0 && !call.nextVisitTime, '请选择下次回访时间'],
  [call.evaluation === 0 && !isNote(call.feedback), '请输入客户问题'],
  [call.evaluation === 0 && !call.problemType, '请选择问题类型'],
  [call.evaluation !== undefined && !isNote(call.remark), '请输入本次回访备注'],
  [isAskedToRecommend(call) && isMalformed(call.recommendPhone), '手机号格式不正确'],
]

export const saveRevisit = post<{ clueId: string } & RevisitCall>('api/dmcrm/app/v1/save-revisit')

/**
 * How far one revisit is, with all calls to this buyer, the latest first. The lead itself is in `getMyClueDetail`.
 * @open the parameters and the answer
 */
export const getRevisit = get<
  { clueId: string; visitType: VisitType },
  Partial<RevisitRow> & { calls?: (RevisitCall & { time: string })[] }
>('api/dmcrm/app/v1/revisit', ok200)

export interface ProblemType {
  id: number
  name: string
  child?: ProblemType[]
}
export const getIssueType = get<void, ProblemType[]>('api/pub/v1/feedback/issueType/main/10')
