import type { RaiseType } from '@/api/svcdesk/appraisals'

/** A customer's evaluation while it is taken down. */
export interface Ratings {
  /** The type of `overall`: stars or faces. */
  type?: RaiseType
  overall: number
  /** The ratings of the sub-items, by id. */
  values: Record<number, number>
  /** The ids of the chosen labels. */
  labels: number[]
}
