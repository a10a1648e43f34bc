import type { TcoResultRecord } from '@/api/marketing/energyCalculation'

let viewData: TcoResultRecord | undefined

/** The calculation that the history opens in a new page. */
export const setViewData = (record: TcoResultRecord) => void (viewData = record)

export function takeViewData() {
  const record = viewData
  viewData = undefined
  return record
}
