import { shallowReactive, type Ref } from 'vue'
import { perPage } from './perPage'
import type { StackPage } from './stack'

/** In "confirming", the page shows its own question. */
export type SubmissionState = 'free' | 'asking' | 'confirming' | 'sending' | 'leaving'
/** Whether the button shows a loading sign. */
export const isBusy = (state: SubmissionState) => state !== 'free' && state !== 'asking'

export const submissionsOf = perPage(() => shallowReactive(new Set<Ref<SubmissionState>>()))

export const isSending = (page: StackPage) =>
  [...submissionsOf(page)].some(({ value }) => value === 'sending' || value === 'leaving')
