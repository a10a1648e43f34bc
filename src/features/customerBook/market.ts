// The customer book serves three markets, each defined in `markets/`; `pages/` has whole pages for them. The back-end
// answers each under its own path (`server/marketing/customerBook/`). `earlierCustomers/`, on both sides, shows the
// same customers as earlier versions of the app did.
import { inject, provide, type InjectionKey } from 'vue'
import type { Results } from './results'
import type {
  Address,
  Code,
  ContactInfo,
  CustomerBook,
  CustomerFields,
  CustomerListItem,
  OwnFields,
  RightsKind,
} from '@/api/customerBook'
import type { Dictionaries, DictionarySource, DictItem } from '@/api/dictionary'
import type { ServerError } from '@/api/operation'
import type { PhotoStore } from '@/api/uploads'
import type { LocationRecord, PlaceSource } from '@/services/location'
import type { Check } from '@/utils/checks'
import { emptyRegion } from '@/utils/regions'
import type { FilterName } from './conditions'
import type { CustomerForm, PageType } from './customerForm'

export interface Category {
  /** As text, which is how pages hold it. */
  code: string
  name: string
  /** The name comes from the company directory (`query`). Other customers have `name` and `phone`. */
  isCompany?: true
  /** The address is entered in the address tab (`provinceCityAreaObj`), not among the form's own fields. */
  hasAddressTab?: true
  /** The category whose required fields count when the server has none for this one. */
  requiresLike?: string
}

/** The names of fields in rows and checks. */
export type FieldName = keyof CustomerFields | 'companyName' | 'region'

/** A check before a save. The first one that fails ends the save with its text. */
export interface FieldCheck<Form> {
  /** The checked field. While the user can't change it, the check is skipped. */
  field: FieldName
  fails: (form: Form) => unknown
  text: string
  /** The label of the row to mark, where the text doesn't contain it. */
  about?: string
  /** Only while the server requires the field. */
  ifRequired?: true
  categories?: string[]
  page?: PageType
  /** Runs when the check has failed. */
  afterwards?: (form: Form) => void
}

export interface Tab {
  /** Identifies the tab, whatever its position. */
  navIndex: number
  name: string
  /** The name of its component. */
  pane: string
  /** All, when left out. */
  categories?: string[]
}

export interface Tabs {
  /** From left to right. */
  list: Tab[]
  /** The panes to validate before a save, in this order. */
  checked: string[]
}

/** A row of a contact, in the form that `FormInput` draws. */
export interface ContactRow {
  key: string
  name: string
  placeholder?: string
  type?: 'tel' | 'email'
  isShowArrow?: boolean
  /** 30, when left out. Below 0: no limit. */
  maxlength?: number
  /** The categories that have the row, and those that must fill it in. All, when left out. */
  categories?: string[]
  requiredFor?: string[]
}

/** A row for a certain category. */
export type ShownRow = { key: string; required?: boolean }

/** Where a customer's card is shown: among the user's own, in the regional pool, or in a list to choose from. */
export type CardKind = 'own' | 'pool' | 'choice'

export type Fact = [label: string, value?: string | null]

/** A way to get rights over somebody else's customer. */
export interface RightsChoice {
  applyType: RightsKind
  name: string
  /** Needs no approval. */
  atOnce?: boolean
  /** The toast for a user who has that right already. */
  needless?: string
}

/**
 * The differences between the markets' customer books. A page provides its market, and its parts read it with
 * `useMarket()`, so none of them asks which market it is in.
 */
export interface Market<Form extends CustomerForm = CustomerForm> {
  /** Its pages lie under `${root}/client/`. */
  root: '/marketing/crm' | '/gcustomer' | '/tenantMarketing'
  api: CustomerBook
  photos: PhotoStore
  dictionarySource: DictionarySource
  categories: Category[]
  /** The fields that only this market has, from `formFields`. A save sends them. */
  ownFields: Pick<Form, keyof Form & keyof OwnFields>
  /** Fields of the form that aren't a customer's: the texts of some codes, or the lead that becomes this customer. */
  formOnlyFields: Omit<Form, keyof CustomerForm | keyof OwnFields> & {
    [Field in keyof CustomerFields]?: never
  }
  /** Returns empty values for facts about a company, which are reset when another one is chosen. */
  blankCompanyFacts: () => Partial<Form>
  /** The dictionaries that the form loads. */
  dictionaries: string[]
  /** Returns the text of an entry in the pickers. */
  entryText: (entry: DictItem) => string
  /** The fields that the server can require, by category. This only marks their rows: `checks` stop a save. */
  requirable: Partial<Record<FieldName, string[]>>
  checks: FieldCheck<Form>[]
  /** Returns whether this field is locked in a customer that the user can change. */
  isLocked: (form: Form, field: FieldName) => unknown
  /** Returns the level that follows from the other fields, or "". Abroad, the stored one stays then. */
  levelOf: (form: Form) => string
  /** Explains the levels: a row for each criterion, with a text for each level. */
  levelCriteria: { title: string; levels: string[] }[]
  /** The categories that can have duplicates. */
  mergeable: string[]
  /** Returns whether a save asks when the chosen type doesn't fit what the server knows about the customer. */
  checksType?: (form: Form) => boolean
  /** Returns how this market takes the results of other pages into the form, by storage key. */
  results: (page: PageType) => { [Key in keyof Results]?: (form: Form, result: Results[Key]) => void }
  /** Returns fields that a save adds or replaces. `levelName` is the text of the customer's level. */
  request: (form: Form, levelName: string) => object
  /** Returns fields of `params` that only this market's tabs have, with their first values. */
  ownParams?: () => object
  tabs: Record<PageType, Tabs>
  list: {
    /** The sections of the filter, in their order. */
    filters: FilterName[]
    /** The lines of a card, each with facts side by side. Facts without a value are hidden. */
    lines: Record<CardKind, (customer: CustomerListItem, dictionaries: Dictionaries) => Fact[][]>
    /** The dictionaries for these lines. */
    lineDictionaries?: string[]
    /** The categories whose cards show the phone number after the name. */
    withPhone: string[]
    /** `withPhone` for a list to choose from, where that differs. */
    withPhoneInChoice?: string[]
    /** How the summary of an allocation counts the categories, in its order. */
    counted: [category: Code, text: string][]
  }
  /** For customers abroad: finds the phone's place, and converts a Chinese place into the form's address. */
  world?: { source: PlaceSource; fromChinesePlace: (place: LocationRecord) => Partial<Address> }
  /** The label of a truck model in the history of the sales work, if not "车型". */
  modelLabel?: string
  /** The ways to get rights, if the market has its own. Their applications give a reason. */
  rightsChoices?: RightsChoice[]
  /** Only the owner may change the fields above the tabs. Assistants may change the tabs. */
  onlyOwnerEditsHead?: true
  /** The label of a customer's intentions in the summary, if not "购车意向". */
  intentionLabel?: string
  /** Returns whether a dialog explains a failed transfer, in place of a toast. */
  explainsInDialog: (failure: ServerError) => boolean
  contacts: {
    rows: ContactRow[]
    /** Returns the checks of a contact, whom the messages call `name`. */
    checks: (contact: ContactInfo, name: string, rows: readonly ShownRow[]) => Check[]
    /** Shows the rows about the relationship with a contact. */
    hasRelationship?: true
  }
}

/** A market without the parts that depend on its own form fields. */
export type SomeMarket = Omit<
  Market,
  'dictionaries' | 'checks' | 'isLocked' | 'levelOf' | 'checksType' | 'results' | 'request'
>

/** Returns the category that the form's customer has now. */
export const categoryOf = ({ categories }: Pick<Market, 'categories'>, { customerCate }: CustomerForm) =>
  categories.find(one => one.code === customerCate)

export const nameOf = (market: Pick<Market, 'categories'>, form: CustomerForm) =>
  categoryOf(market, form)?.isCompany ? form.query.invoiceName : form.name

/** Returns the part of the form that holds the customer's address. */
export const addressOf = (market: Pick<Market, 'categories'>, form: CustomerForm) =>
  categoryOf(market, form)?.hasAddressTab ? form.provinceCityAreaObj : form

/** Takes the street of the chosen company. If another one was chosen before, the region is that one's, and goes. */
export function takeStreet(market: Pick<Market, 'categories'>, form: CustomerForm, address = '') {
  const { address: former = address } = form.query
  Object.assign(addressOf(market, form), former !== address && emptyRegion, { address })
  form.query.address = address
}

const provided: InjectionKey<Market> = Symbol('market')

export const provideMarket = (market: SomeMarket) => provide(provided, market as Market)

export function useMarket(): Market {
  const market = inject(provided)
  if (!market) throw new Error('the page has to provide its market')
  return market
}
