// The markets' visits differ, and `markets/` defines each. A visit also has a version, whose cards and checks are a
// `VisitForm`: that of version 3 lies beside its page, and the others in `earlier/`, with the pages of flat visits, the
// oldest, which have no version. The back-end has `serveVisits(visitMarketOf(…))`.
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

/** A part that only some markets have: its operations, and the root of its pages. */
interface Extra<Api> {
  api: Api
  root: '/marketing/crm' | '/tenantMarketing'
}

/**
 * The differences between the markets' visits. A page provides its market, so that no part asks which market it is in.
 * The cards and checks of each version are in its `VisitForm`.
 */
export interface VisitMarket {
  /** The market's customers, with its dictionaries, its photo store and the root of its pages. */
  book: SomeMarket
  api: VisitOperations
  todos?: Extra<VisitTodoOperations>
  replacementCards?: Extra<ReplacementCardOperations> & {
    /** An application is looked up by the number of its approval, not by its visit. */
    byApproval?: true
  }
  /** Sends usage events, if not to the sales company's server. */
  usageEvents?: typeof uploadUsageEvents
  /** Reads a section of a briefing. Only needed where sections have several lines. */
  briefingSection?: (content: string, keyWord: string) => string | undefined
  /** Opens a listed visit on the page of its version. */
  openVisit: (open: Move, row: Pick<VisitListRow, 'id' | 'version' | 'visitType'>) => void
  /** Opens the page for visits of a type that can't be planned here. Returns false for all other types. */
  openOtherPage?: (move: Move, visitType: Code) => boolean
  /** Returns a new visit. */
  defaults: () => VisitRecord
  /** Returns whether nothing about the visit can be changed any more. */
  isLocked: (visit: VisitRecord) => boolean
  /** Returns whether the planned date can still be changed. */
  isNotDepart: (visit: VisitRecord) => boolean
  /** Converts a time of the phone, or now, to the visit's time zone. */
  clock: (visit?: Partial<VisitRecord>, time?: string) => string
  /** Converts a time of the visit back to the phone's time zone. */
  phoneTime: (visit: Partial<VisitRecord> | undefined, time: string) => string
  /** The visits are of version 1, which has fewer rows and questions. */
  isVersionOne?: true
  /** Prepares a loaded visit for its page. */
  afterLoad?: (visit: VisitRecord) => void
  /** Returns further fields of a save. */
  saveFields?: (visit: VisitRecord) => Partial<VisitSave>
  /** Returns further fields for the time of a stop. */
  timeFields?: (time: string) => Partial<VisitAddress>
  /** Replaces `PhotoGrid` for stamped photos, and also gets the visit's `clock`. */
  photoGrid?: Component
  /** Finds service engineers, if not those of the sales company. */
  engineers?: typeof queryEngineerList
  /** A visit's card in a list shows no contact. */
  cardHidesContact?: true
  /** Locates or chooses the region of a point, with the properties of `RegionRow`. */
  regionRow: Component
  /** The visit type whose goal "其他" takes a text. */
  typedGoalType: number
  /** The phone reports its track from the departure on, and the list has a switch for that. */
  tracksPosition: boolean
  /** Asks the server whether the visit may depart or start. */
  checksNotice: boolean
  /** A departure asks whether the user drives himself, and an end whether the trip home follows. */
  asksForTrips: boolean
  /** The operation that cancels a visit. */
  cancelsWith: 'newVisitcancel' | 'getVisitCancel'
  /** Returns whether the end leads back to the list of visits. */
  listsAfterEnd?: (visit: VisitRecord) => boolean
}

const provided: InjectionKey<VisitMarket> = Symbol('visit market')

export function provideVisitMarket(market: VisitMarket) {
  provide(provided, market)
  provideMarket(market.book)
}

export type MarketWith<Part extends keyof VisitMarket> = VisitMarket & Required<Pick<VisitMarket, Part>>

/** A page about a part that only some markets have names it: `useVisitMarket('todos')`. */
export function useVisitMarket<Part extends keyof VisitMarket = never>(part?: Part) {
  const market = inject(provided)
  if (!market) throw new Error('the page has to provide its visit market')
  if (part && !market[part]) throw new Error(`this market has no "${part}" yet: it is defined in markets/`)
  return market as MarketWith<Part>
}
