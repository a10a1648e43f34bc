import { handOver, onResult } from '@/kit/page/handOver'
import { usePage } from '@/runtime/usePage'

/** The text that the search page hands back. */
export const searchText = (key = 'getSearchlist') => handOver<{ text: string }>(key)

export interface SearchQuery {
  /** Each key has a history of its own. */
  key: string
  /** The key of the result, where two lists on top of each other search. */
  searchMethodKey?: string
  searchPlaceholder?: string
}

/** Returns a function that asks for a text on a page of its own. `search` gets the text, which may be empty. */
export function useSearchPage(query: SearchQuery, search: (text: string) => unknown) {
  const { open } = usePage()
  onResult(searchText(query.searchMethodKey), ({ text }) => search(text))
  return () => open('/digitalMarketing/search/index', query)
}
