import type { IssueLabel, LabelGroup } from '@/api/svcdesk/workOrders'
import { handOver } from '@/kit/page/handOver'

/** A work order's labels, handed to the page that changes them. */
export const labelledOrder = handOver<{ id: number; curTags: IssueLabel[]; allTags: LabelGroup[] }>(
  'acceptDataFromDetails',
)
