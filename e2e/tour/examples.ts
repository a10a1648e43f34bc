import type { Address, QueryOf } from '@/runtime/pages'
import type { Ask, Backend, Phone } from '@e2e/support'
import type { Actor } from '@server/core/cast'

/** A value, or the way to look it up at the back-end as the page's visitor. */
export type Found<Value> = Value | ((ask: Ask, backend: Backend) => Promise<Value>)

/** How the tour opens a page. */
export interface Example<Query = object> {
  as?: Actor
  query?: Found<Query>
  /** What the page before this one would leave in the storage, by key. */
  stored?: Found<Record<string, unknown>>
  /** Goes to the page as a user does, where an address isn't enough to open it. */
  via?: (phone: Phone, backend: Backend) => Promise<unknown>
  /** The page opens another one at once. */
  leaves?: true
  /** The page is meant to show nothing. */
  blank?: true
  /** A refused request that belongs to the page. */
  allow?: RegExp
}

type PathsBelow<Root extends string, A = Address> = A extends `${Root}/${infer Path}` ? Path : never

// Only through a conditional type do the functions in an example learn the types of their parameters.
type Examples<Root> = Root extends string
  ? { [Path in PathsBelow<Root>]?: Example<QueryOf<Extract<`${Root}/${Path}`, Address>>> }
  : never

/**
 * A `tour.ts` in a subject's folder of stories exports one or more of these: who visits the pages below an
 * address, and an example for each page that needs one. Pages with a tile are visited by somebody who gets it.
 */
export const tour = <Root extends string>(root: Root, visitor: Actor, examples?: Examples<Root>) => ({
  root,
  visitor,
  examples: (examples ?? {}) as Record<string, Example>,
})

export type Tour = ReturnType<typeof tour<string>>
