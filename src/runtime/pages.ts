// oxlint-disable-next-line folders/direction -- only a type, for the local back-end's sake
import type { Audience } from '@/api/audience'

export interface Page {
  /** The title bar shows it, unless the page gives another. */
  title: string
  /** `any`, since pages use the table of addresses, which would otherwise contain their types. */
  view: () => Promise<any>
  /** What the page takes from its address, as `query<…>()`. */
  query?: object
  /** Opens without a session. */
  whiteAuto?: boolean
  /**
   * The page's tiles on the workbench, as the local back-end offers them. Behind "更多" stands what a full home page has
   * no room for: those that its people need most lead the list (`server/shell/dailyTiles.ts`).
   */
  menu?: Menu | Menu[]
  /** Codes for the page's buttons. They come with the menu list, without tiles. */
  permissions?: Permissions
}

/** Who holds each permission code. Pages ask `user.hasMenu(code)`, handlers name the audience `withCode(code)`. */
export type Permissions = Record<string, Audience>

export interface Menu {
  /** A permission code, too. */
  code: string
  /** By organisation and role, never by a code: those follow from the menus. */
  audience: Audience
  /** Any name of the Lucide set. */
  icon: string
  tone?: Tone
  /** The page's title, unless said here. */
  name?: string
  query?: Record<string, string | number>
  /** Codes that come as the entry's `children`. */
  children?: Permissions
}

/** The soft colour pairs of icon tiles, chips and avatars. */
export type Tone = 'blue' | 'green' | 'amber' | 'violet' | 'red' | 'teal' | 'grey'

/** Declares the keys of a page's query: `query<{ id: string; mode?: 'edit' | 'copy' }>()`. Only the type counts. */
export const query = <Query extends object>() => ({}) as Query

/** The pages of a subject by address: `definePages('/pages/login', { index: … })` lists `/pages/login/index`. */
export function definePages<Root extends string, Table extends Record<string, Page>>(
  root: Root,
  table: Table,
) {
  return Object.fromEntries(Object.entries(table).map(([path, page]) => [`${root}/${path}`, page])) as {
    [Path in keyof Table & string as `${Root}/${Path}`]: Table[Path]
  }
}

/** The query of every page, by its address. Each subject adds its own, at the end of its `pages.ts`. */
export interface Addresses {}
export type AddressesOf<Pages> = {
  [A in keyof Pages]: Pages[A] extends { query: infer Query } ? Query : Record<string, never>
}
export type Address = keyof Addresses

/** An address that the compiler can't know, with its query in it. */
export type Link = string & { readonly fromOutside: true }

/** For an address from a server or a push message: `open(link(menu.routeUrl))`. */
export const link = (text: string) => (text.startsWith('/') ? text : `/${text}`) as Link

type Sent<Query> = { [Key in keyof Query]: Query[Key] | (string extends Query[Key] ? number : never) }

/** What an opener gives. Where the page asks for text, a number will do. */
export type QueryOf<A extends Address> = Sent<Addresses[A]>

/**
 * The arguments after an address: its query, which may be left out unless the page needs a key of it. After a wrong
 * address any will do, so that the compiler complains about the address.
 */
export type QueryArgument<A> = [A] extends [Address]
  ? {} extends Addresses[A]
    ? [query?: QueryOf<A>]
    : [query: QueryOf<A>]
  : [A] extends [Link]
    ? []
    : [query?: any]

type AsText<Value> = Value extends string | undefined ? Value : Value extends boolean ? `${Value}` : string

/** A query as the page gets it: every value is text. */
export type Received<Query> = { readonly [Key in keyof Query]: AsText<Query[Key]> }
