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
import type { FilterName } from './conditions'
import type { CustomerForm, PageType } from './customerForm'

export interface Category {
  /** As text, which is how pages hold it. */
  code: string
  name: string
  /** Named by the company directory (`query`); everybody else by `name`, and reached by `phone`. */
  isCompany?: true
  /** The address is entered in the address tab (`provinceCityAreaObj`), not among the form's own fields. */
  hasAddressTab?: true
  /** The category whose required fields count when the server has none for this one. */
  requiresLike?: string
}

/** What the form's rows and the checks call a field. */
export type FieldName = keyof CustomerFields | 'companyName' | 'region'

/** A check before a save. They run in their order, and the first to fail ends the save with its text. */
export interface FieldCheck<Form> {
  /** What it is about. The check is skipped while the user can't change that. */
  field: FieldName
  fails: (form: Form) => unknown
  text: string
  /** The row that is marked, where the text has other words. */
  about?: string
  /** Only while the server requires the field. */
  ifRequired?: true
  categories?: string[]
  page?: PageType
  /** Runs when the check has failed. */
  afterwards?: (form: Form) => void
}

export interface Tab {
  /** Tells the tab, wherever it stands. */
  navIndex: number
  name: string
  /** The component that it shows. */
  pane: string
  /** All, when left out. */
  categories?: string[]
}

export interface Tabs {
  /** In the order in which they stand. */
  list: Tab[]
  /** The panes that are asked before a save, in this order. */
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

/** A row as a category has it. */
export type ShownRow = { key: string; required?: boolean }

/** Where a customer's card stands: among the user's own, in the regional pool, or in a list to choose from. */
export type CardKind = 'own' | 'pool' | 'choice'

export type Fact = [label: string, value?: string | null]

/** A way to get rights over somebody else's customer. */
export interface RightsChoice {
  applyType: RightsKind
  name: string
  /** It needs no approval. */
  atOnce?: boolean
  /** Said to whoever has that right already. */
  needless?: string
}

/**
 * All that tells one customer book from another. The page provides it, and the parts take it with `useMarket()`:
 * no part asks which market it is in.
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
  /** What its form notes beside them, such as the texts of codes. No customer keeps it. */
  notes: Omit<Form, keyof CustomerForm | keyof OwnFields> & { [Kept in keyof CustomerFields]?: never }
  /** Blanks for what the form has learnt about a company: they replace it when another one is chosen. */
  companyFacts: () => Partial<Form>
  /** Those that the form loads. */
  dictionaries: string[]
  /** How an entry reads in the pickers, where that isn't its own text. */
  entryText: (entry: DictItem) => string
  /** The fields that the server can require, and in which categories. That marks the row; only `checks` hold up a save. */
  requirable: Partial<Record<FieldName, string[]>>
  checks: FieldCheck<Form>[]
  /** Whether the user can't change this field, though the customer as a whole. */
  isLocked: (form: Form, field: FieldName) => unknown
  /** The level that follows from the other fields, or "". */
  levelOf: (form: Form) => string
  /** The same for people: a row for each criterion, with a text for each level. */
  levelCriteria: { title: string; levels: string[] }[]
  /** The categories that can have duplicates. */
  mergeable: string[]
  /** Whether a save asks when the chosen type doesn't fit what the server knows about the customer. */
  checksType?: (form: Form) => boolean
  /** What other pages leave for the form, by storage key, where this market does something of its own with it. */
  results: (page: PageType) => { [Key in keyof Results]?: (form: Form, result: Results[Key]) => void }
  /** What a save sends beside its fields, or in place of one. */
  request: (form: Form) => object
  /** What only this market's tabs keep in `params`, as a new form has it. It is loaded and saved with the rest. */
  ownParams?: () => object
  tabs: Record<PageType, Tabs>
  list: {
    /** The sections of the filter, in their order. */
    filters: FilterName[]
    /** Facts that stand side by side on a card, line by line. Those without a value don't show. */
    lines: Record<CardKind, (customer: CustomerListItem, words: Dictionaries) => Fact[][]>
    /** The dictionaries that these read. */
    lineDictionaries?: string[]
    /** The categories whose phone follows their name. */
    withPhone: string[]
    /** The same in a list to choose from, where that differs. */
    withPhoneInChoice?: string[]
    /** How the summary of an allocation counts the categories, in its order. */
    counted: [category: Code, text: string][]
  }
  /** Where customers are abroad, too: how the phone finds a place, and what one in China is among them. */
  world?: { source: PlaceSource; inChina: (place: LocationRecord) => Partial<Address> }
  /** What the history of the sales work calls a truck to be bought, if not "车型". */
  modelLabel?: string
  /** The ways to get rights, if the market has its own. Their applications give a reason. */
  rightsChoices?: RightsChoice[]
  /** An assistant changes the tabs, but not the fields above them. */
  headIsOwners?: true
  /** What the summary calls a customer's intentions, if not "购车意向". */
  intentionLabel?: string
  /** Whether a failed transfer is told in a dialog. Otherwise a toast does. */
  explainsTransfer: (failure: ServerError) => boolean
  contacts: {
    rows: ContactRow[]
    /** What can be wrong with a contact, who is called `name`, in the order in which it is told. */
    checks: (contact: ContactInfo, name: string, rows: readonly ShownRow[]) => Check[]
    /** Offers the rows about the relationship with a contact. */
    hasRelationship?: true
  }
}

/** A market, whichever fields of its own its form has. */
export type SomeMarket = Omit<
  Market,
  'dictionaries' | 'checks' | 'isLocked' | 'levelOf' | 'checksType' | 'results' | 'request'
>

export const categoryOf = ({ categories }: Pick<Market, 'categories'>, { customerCate }: CustomerForm) =>
  categories.find(one => one.code === customerCate)

export const nameOf = (market: Pick<Market, 'categories'>, form: CustomerForm) =>
  categoryOf(market, form)?.isCompany ? form.query.invoiceName : form.name

export const addressOf = (market: Pick<Market, 'categories'>, form: CustomerForm) =>
  categoryOf(market, form)?.hasAddressTab ? form.provinceCityAreaObj : form

const provided: InjectionKey<Market> = Symbol('market')

export const provideMarket = (market: SomeMarket) => provide(provided, market as Market)

export function useMarket(): Market {
  const market = inject(provided)
  if (!market) throw new Error('the page has to provide its market')
  return market
}
