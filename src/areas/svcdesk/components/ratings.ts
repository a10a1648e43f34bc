import type { RaiseType } from '@/api/svcdesk/appraisals'

/** A customer's evaluation while it is taken down. */
export interface Ratings {
  /** Of `overall`. */
  type?: RaiseType
  overall: number
  /** By the sub-item's id. */
  values: Record<number, number>
  /** By their ids. */
  labels: number[]
}
