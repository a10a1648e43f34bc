// oxlint-disable-next-line folders/direction -- imports only a type
import type { Audience } from '@/api/audience'

export interface Page {
  /** The title bar shows this, unless the page sets another title. */
  title: string
  /** `any`, since the pages' types would otherwise depend on themselves through the table of addresses. */
  view: () => Promise<any>
  /** The keys of the page's query, as `query<…>()`. */
  query?: object
  /** Opens without a session. */
  whiteAuto?: boolean
  /**
   * The page's tiles on the workbench. The home page shows the first ones, by the order in `server/shell/dailyTiles.ts`, and
   * the rest behind "更多".
   */
  menu?: Menu | Menu[]
  /** Codes for the page's buttons. The menu list contains them without tiles. */
  permissions?: Permissions
}

/** The audience of each permission code. Pages ask `user.hasMenu(code)`, handlers use `withCode(code)`. */
export type Permissions = Record<string, Audience>

export interface Menu {
  /** Also a permission code. */
  code: string
  /** Given by organisation and role, not by permission codes, since those depend on the menus. */
  audience: Audience
  /** An icon of the Lucide set. */
  icon: string
  tone?: Tone
  /** Otherwise the page's title. */
  name?: string
  query?: Record<string, string | number>
  /** Permission codes in the entry's `children`. */
  children?: Permissions
}

/** Pairs of soft colours for icon tiles, chips and avatars. */
export type Tone = 'blue' | 'green' | 'amber' | 'violet' | 'red' | 'teal' | 'grey'

/** Declares the keys of a page's query: `query<{ id: string; mode?: 'edit' | 'copy' }>()`. Only the type is used. */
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

/** The query of each page by its address. Every `pages.ts` adds its own at the end. */
export interface Addresses {}
export type AddressesOf<Pages> = {
  [A in keyof Pages]: Pages[A] extends { query: infer Query } ? Query : Record<string, never>
}
export type Address = keyof Addresses

/** An address with its query, which the compiler can't check. */
export type Link = string & { readonly fromOutside: true }

/** Marks an address from a server or a push message as usable: `open(link(menu.routeUrl))`. */
export const link = (text: string) => (text.startsWith('/') ? text : `/${text}`) as Link

type Sent<Query> = { [Key in keyof Query]: Query[Key] | (string extends Query[Key] ? number : never) }

/** The query that an opener passes. Numbers are allowed where the page expects text. */
export type QueryOf<A extends Address> = Sent<Addresses[A]>

/**
 * The arguments after an address: the query, optional if all its keys are. After a wrong address, anything is allowed, so
 * that the compiler complains about the address.
 */
export type QueryArgument<A> = [A] extends [Address]
  ? {} extends Addresses[A]
    ? [query?: QueryOf<A>]
    : [query: QueryOf<A>]
  : [A] extends [Link]
    ? []
    : [query?: any]

type AsText<Value> = Value extends string | undefined ? Value : Value extends boolean ? `${Value}` : string

/** The query as the page receives it, with texts only. */
export type Received<Query> = { readonly [Key in keyof Query]: AsText<Query[Key]> }
