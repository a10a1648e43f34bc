import { triesOn } from '@/request/repeats'
import { useStackPage } from '@/runtime/stack'

/**
 * Whether this operation has stored a draft from here of which the page hasn't heard. What is submitted then goes on from
 * the draft, which the same operation finds again, or there would be two.
 */
export function useLostDraft({ path }: { path: string }) {
  const page = useStackPage()
  return () => triesOn(page).some(({ address }) => address.endsWith(path))
}
