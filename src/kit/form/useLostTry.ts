import { isRefusal } from '@/api/operation'
import { mayHaveStored } from '@/request/repeats'
import { useStackPage } from '@/runtime/stack'

/**
 * Whether the page has sent something of which it hasn't heard, and which may be stored: by this operation, or by any. Only
 * the same operation finds that again, so the next try goes on from there: another way would store it twice, or be refused.
 *
 *     const isDraftLost = useLostTry(saveDraft)
 *
 * While that can be corrected, a page doesn't load what it has led to. A refusal tells that somebody has gone on:
 *
 *     onShow(refusal => isDraftLost(refusal) || record.refresh())
 */
export function useLostTry(operation?: { path: string }) {
  const page = useStackPage()
  return (refusal?: unknown) => !isRefusal(refusal) && mayHaveStored(page, operation)
}
