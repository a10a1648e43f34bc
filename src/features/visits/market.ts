// The visits of all markets, each defined in `markets/`. `VisitRun` takes a `VisitForm`, which lies beside its page;
// `earlier/` has those before version 3, and the pages of flat visits, which have no version. At the back-end:
// `serveVisits(visitMarketOf(…))`.
import { inject, provide, type Component, type InjectionKey } from 'vue'
import type { Code } from '@/api/customerBook'
import type { queryEngineerList } from '@/api/gcustomer/visits'
import type { uploadUsageEvents } from '@/api/usageEvents'
import type {
  ReplacementCardOperations,
  VisitAddress,
  VisitListRow,
  VisitOperations,
  VisitRecord,
  VisitSave,
  VisitTodoOperations,
} from '@/api/visits'
import { provideMarket, type SomeMarket } from '@/features/customerBook/market'
import type { Address, QueryArgument } from '@/runtime/pages'

/** `open` or `redirect`. */
type Move = <A extends Address>(path: A, ...query: QueryArgument<A>) => unknown

/** What only some markets have: its operations, and where its pages lie. */
interface Extra<Api> {
  api: Api
  root: '/marketing/crm' | '/tenantMarketing'
}

/**
 * All that tells one market's visits from another's. The page provides it, and no part asks which market it is in.
 * Which cards and checks a visit of one version has, its `VisitForm` says.
 */
export interface VisitMarket {
  /** The market's customers, with its dictionaries, its photo store and the root of its pages. */
  book: SomeMarket
  api: VisitOperations
  todos?: Extra<VisitTodoOperations>
  replacementCards?: Extra<ReplacementCardOperations> & {
    /** An application's page is opened with its approval's number, not with its visit. */
    byApproval?: true
  }
  /** Where its usage events go, if not to the sales company's server. */
  usageEvents?: typeof uploadUsageEvents
  /** Reads a section of a briefing, if that isn't one line. */
  briefingSection?: (content: string, keyWord: string) => string | undefined
  /** Opens a listed visit on the page of its version. */
  openVisit: (open: Move, row: Pick<VisitListRow, 'id' | 'version' | 'visitType'>) => void
  /** Moves on where a visit of this type is planned on another page, and answers whether it has. */
  handOn?: (move: Move, visitType: Code) => boolean
  defaults: () => VisitRecord
  isLocked: (visit: VisitRecord) => boolean
  /** Its planned date can still be changed. */
  isNotDepart: (visit: VisitRecord) => boolean
  /** What the visit's clock reads at a time of the phone, or now. */
  clock: (visit?: Partial<VisitRecord>, time?: string) => string
  /** The reverse: the time of the phone at which the visit's clock reads this. */
  phoneTime: (visit: Partial<VisitRecord> | undefined, time: string) => string
  /** Its cards and steps are as version 1 has them. */
  isOlder?: true
  /** Prepares a loaded visit for its page. */
  afterLoad?: (visit: VisitRecord) => void
  /** What else a save sends. */
  saveFields?: (visit: VisitRecord) => Partial<VisitSave>
  /** What a midway point sends for its time, if more than that. */
  timeFields?: (time: string) => Partial<VisitAddress>
  /** Takes the place of `PhotoGrid` for stamped photos, and is also given the visit's `clock`. */
  photoGrid?: Component
  /** If not those of the sales company. */
  engineers?: typeof queryEngineerList
  /** The card of a listed visit has no contact. */
  cardIsPlain?: true
  /** Locates or chooses the region of a point, with the properties of `RegionRow`. */
  regionRow: Component
  /** The visit type whose goal "其他" takes a text. */
  typedGoalType: number
  /** The phone reports its track from the departure on, and the list has a switch for that. */
  tracksPosition: boolean
  /** The server is asked before a departure or a start. */
  checksNotice: boolean
  /** A departure asks whether the user drives himself, and an end whether the trip home follows. */
  asksForTrips: boolean
  /** What ends a visit: a field of its last save, or an operation after that. */
  endsWith: 'finishVisit' | 'newVisitFinish'
  /** An end leads back to the list of visits. */
  listsAfterEnd?: (visit: VisitRecord) => boolean
}

const provided: InjectionKey<VisitMarket> = Symbol('visit market')

export function provideVisitMarket(market: VisitMarket) {
  provide(provided, market)
  provideMarket(market.book)
}

export type MarketWith<Part extends keyof VisitMarket> = VisitMarket & Required<Pick<VisitMarket, Part>>

/** A page about something that only some markets have names that: `useVisitMarket('todos')`. */
export function useVisitMarket<Part extends keyof VisitMarket = never>(part?: Part) {
  const market = inject(provided)
  if (!market) throw new Error('the page has to provide its visit market')
  if (part && !market[part]) throw new Error(`this market has no "${part}" yet: it is defined in markets/`)
  return market as MarketWith<Part>
}
