import { triesOn } from '@/request/repeats'
import { useStackPage } from '@/runtime/stack'

/**
 * Whether this operation may have stored something from here of which the page hasn't heard. Only the same operation finds
 * that again, so the next try goes on from there: another way would store it twice, or be refused.
 */
export function useLostTry({ path }: { path: string }) {
  const page = useStackPage()
  return () => triesOn(page).some(({ address }) => address.endsWith(path))
}
