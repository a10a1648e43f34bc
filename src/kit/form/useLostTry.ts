import { mayHaveStored } from '@/request/repeats'
import { useStackPage } from '@/runtime/stack'

/**
 * Whether the page has sent something of which it hasn't heard, and which may be stored: by this operation, or by any. Only
 * the same operation finds that again, so the next try goes on from there: another way would store it twice, or be refused.
 *
 *     const isDraftLost = useLostTry(saveDraft)
 */
export function useLostTry(operation?: { path: string }) {
  const page = useStackPage()
  return () => mayHaveStored(page, operation)
}
