import type { StackPage } from './stack'

/**
 * Keeps data for each open page, and frees it with the page.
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
