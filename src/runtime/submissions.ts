import { shallowReactive, type Ref } from 'vue'
import { perPage } from './perPage'
import type { StackPage } from './stack'

/** In "confirming" it asks in its own way, maybe in a sheet. */
export type SubmissionState = 'free' | 'asking' | 'confirming' | 'sending' | 'leaving'
/** Whether its button shows that something is under way. */
export const isBusy = (state: SubmissionState) => state !== 'free' && state !== 'asking'

/** How far each of the page's submissions has come. */
export const submissionsOf = perPage(() => shallowReactive(new Set<Ref<SubmissionState>>()))

/** Whether the page is sending something. */
export const isSending = (page: StackPage) =>
  [...submissionsOf(page)].some(({ value }) => value === 'sending' || value === 'leaving')
