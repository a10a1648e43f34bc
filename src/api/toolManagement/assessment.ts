import { get } from '@/api/operation'
import { root, tool } from './service'
import type { ToolStatus } from './tools'

/** How well stations and engineers look after their tools. The weights are percentages. */
export const indicators = [
  { field: 'accountConsistencyRate', label: '账实一致率', weight: 30 },
  { field: 'renewTimelyRate', label: '到期换新及时率', weight: 25 },
  { field: 'handoverCompleteRate', label: '交接完成率', weight: 20 },
  { field: 'inventoryCompleteRate', label: '盘点完成率', weight: 15 },
  { field: 'compensationTimelyRate', label: '赔偿处理及时率', weight: 10 },
] as const

export type Rates = Record<(typeof indicators)[number]['field'], number>
export type Scores = Rates & { totalScore: number }

export interface StationAssessment extends Scores {
  stationName: string
}

export interface EngineerAssessment extends Scores {
  engineerName: string
  domainAccount: string
  stationName: string
}

interface ToolFigures {
  totalTools: number
  inUseTools: number
  /** Overdue, or soon so. */
  expireWarnings: number
}

export interface StationOverview extends ToolFigures {
  stationId: number
  stationName: string
  stationCode: string
  accountConsistencyRate: number
}

/** What headquarters decides. */
export type ToolReview = 'count' | 'scrap' | 'handover' | 'compensation'

export interface DashboardOverview {
  statistics?: ToolFigures & { monthOverMonth: number; inUseRatio: number; pendingApprovals: number }
  /** @extra What the pending approvals are about, at the entries. */
  pending?: Record<ToolReview, number>
  stations?: StationOverview[]
}

/** Without a year, the scores are this year's. An engineer gets his own station only. */
interface ScoreQuery {
  stationId?: number
  year?: number
}

const scores = `${root}/assessments/indicators`

export const getStationAssessmentIndicators = get<ScoreQuery, StationAssessment[]>(`${scores}/stations`, tool)
/** @open the parameters */
export const getEngineerAssessmentIndicators = get<ScoreQuery, EngineerAssessment[]>(
  `${scores}/engineers`,
  tool,
)
/** The tools of all stations, for headquarters. */
export const getDashboardOverview = get<void, DashboardOverview>(`${root}/dashboard/overview`, tool)
/** @open the parameters and the answer */
export const getStationDetail = get<
  { stationId: number; year?: number },
  StationOverview & { inventoryStatus: { status: ToolStatus; count: number }[] }
>(`${root}/dashboard/station-detail`, tool)
