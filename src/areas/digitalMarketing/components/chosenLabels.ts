import type { TagRequest } from '@/api/digitalMarketing/leads'
import { handOver } from '@/kit/page/handOver'

/** The labels of a lead's note: handed to the page that chooses them, and back. */
export const changeTagList = handOver<TagRequest>('changeTagList')
