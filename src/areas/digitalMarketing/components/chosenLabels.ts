import type { TagRequest } from '@/api/digitalMarketing/leads'
import { stored } from '@/device/storage'

/** Hands the labels that were chosen for a lead back to its note. */
export const chosenLabels = (leadId: string) =>
  stored<TagRequest>(`leadLabels/${leadId}`, { until: 'restart' })
