import type { TagRequest } from '@/api/digitalMarketing/leads'
import { stored } from '@/device/storage'

/** The labels that were chosen for a lead, on their way back to its note. */
export const chosenLabels = (leadId: string) =>
  stored<TagRequest>(`leadLabels/${leadId}`, { until: 'restart' })
