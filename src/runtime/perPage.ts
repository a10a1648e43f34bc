import type { StackPage } from './stack'

/**
 * What a module keeps for each open page. It goes with the page.
 *
 *     const uploadsOf = perPage(() => new Set<Promise<unknown>>())
 *     uploadsOf(useStackPage()).add(upload)
 */
export function perPage<Kept>(create: () => Kept) {
  const kept = new WeakMap<StackPage, Kept>()
  return (page: StackPage) => {
    if (!kept.has(page)) kept.set(page, create())
    return kept.get(page)!
  }
}
