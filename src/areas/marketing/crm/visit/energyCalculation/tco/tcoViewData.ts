import type { TcoResultRecord } from '@/api/marketing/energyCalculation'
import { handOver } from '@/kit/page/handOver'

/** The calculation that the history opens in a new page. */
export const viewData = handOver<TcoResultRecord>('tcoViewData')
