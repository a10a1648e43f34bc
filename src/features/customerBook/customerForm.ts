import { mapValues } from 'es-toolkit'
import {
  formFields,
  unanswered,
  type CarTeam,
  type ContactInfo,
  type CustomerCar,
  type CustomerIntention,
  type CustomerSave,
  type Deals,
  type Flag,
  type Id,
  type IntentionSave,
  type Label,
  type LocatedAddress,
  type PainPointRecord,
  type PastVisit,
  type PlannedTruck,
  type PropertyDemand,
  type TabFields,
  type Transport,
} from '@/api/customerBook'
import { emptyRegion } from '@/utils/regions'

export type PageType = 'add' | 'edit'

/** The part of the form that the tabs edit in place. */
export interface CustomerParams extends TabFields {
  pageType: PageType
  customerCate: string
  /** The category as it was loaded. */
  detailsCustomerCate: string
  customerId: Id
  canModify: boolean
  /** When the customer was loaded. With each change, the address tab loads the customer's locations again. */
  tempTime: number
  /** The customer was loaded without a complete address. */
  lacksAddress: boolean
  /** The position of the tab to show. */
  tabIndex: number
  labels: Label[]
  contactInfos: ContactInfo[]
  carTeams: CarTeam[]
  /** Written by the sub-fleet tab when it is checked. */
  carTeamReqs?: CustomerSave['carTeamReqs']
  customerCars: CustomerCar[]
  intentionResps: CustomerIntention[]
  /** Written by the requirement tab when it is checked. */
  intention?: IntentionSave | null
  customerBlockList: PainPointRecord[]
  transport: Transport
  visitDetailsResps: PastVisit[]
  contractDealRecordResp: Deals
  /** Only in the market that rents out premises. */
  customerDemandZsyDTO?: PropertyDemand
  haveOrder: Flag
  isPlanCustomer: Flag
}

/**
 * Whether an entry is a closed requirement or a solved pain point. If a colleague has closed it, `useMerge` doesn't mix his
 * version with the user's.
 */
export const isClosed = ({ demandFlag, hasResolved }: Partial<CustomerIntention & PainPointRecord>) =>
  demandFlag === 0 || hasResolved === 1

export const newContact = (): ContactInfo => ({
  id: '',
  customerId: '',
  name: '',
  phone: '',
  tel: '',
  sex: '',
  department: '',
  position: '',
  remark: '',
  decisionType: '',
  decisionTypeName: '',
  canModify: true,
})

export const newTruck = (): PlannedTruck => ({
  predictBuyCarId: '',
  predictBuyCarName: '',
  buyNum: '',
  canModify: true,
})

/** Returns the transport fields that the user fills in. */
export const blankTransport = () =>
  ({
    transportScale: '',
    onewayMileage: '',
    transportDesc: '',
    haveStation: unanswered,
    stationCount: '',
    chargingGunCount: '',
    meetRequire: unanswered,
    nextPlan: '',
    haveStationPlan: unanswered,
    haveStationPlanDetail: '',
  }) as const

export const defaultTransport = (): Transport => ({
  id: '',
  customerId: '',
  ...blankTransport(),
})

/** Replaces each value of the lists that is empty (null, 0 or false) by an empty text, as their text boxes hold it. */
export function fillGaps({ contactInfos, customerCars, carTeams }: CustomerParams) {
  for (const entry of [...contactInfos, ...customerCars, ...carTeams])
    Object.assign(
      entry,
      mapValues(entry, value => value || ''),
    )
}

const emptyParams = (pageType: PageType): CustomerParams => ({
  ...formFields.tabs,
  pageType,
  customerCate: '',
  detailsCustomerCate: '',
  customerId: '',
  canModify: true,
  tempTime: Date.now(),
  lacksAddress: true,
  tabIndex: 0,
  labels: [],
  contactInfos: [],
  carTeams: [],
  carTeamReqs: [],
  customerCars: [],
  intentionResps: [],
  customerBlockList: [],
  transport: defaultTransport(),
  visitDetailsResps: [],
  contractDealRecordResp: {},
  haveOrder: 0,
  isPlanCustomer: 0,
})

export const emptyAddress = () => ({
  ...emptyRegion,
  address: '',
})

/** Returns the fields that a customer's form has in every market. Codes stand beside their texts. */
export const emptyForm = (pageType: PageType) => ({
  ...formFields.all,
  customId: '' as Id,
  customerCate: '',
  customerCateName: '',
  /** The company, as the company search fills it in, and its street in the register. */
  query: { invoiceName: '', eid: '' } as {
    invoiceName: string
    eid: string
    regNo?: string
    address?: string
  },
  /** The name of a person. */
  name: '',
  orgNatureName: '',
  orgTradeName: '',
  orgSaleName: '',
  orgBuyNumName: '',
  sceneTypeName: '',
  sceneCustomerId: '' as Id,
  sceneCustomerName: '',
  /** False if the scene type was taken from the scene customer. */
  editSceneType: true,
  sourceName: '',
  typeName: '',
  classificationName: '',
  /** The address of a person. */
  ...(emptyAddress() as Omit<LocatedAddress, 'latitude' | 'longitude'>),
  /** The address of a company, which the address tab edits. */
  provinceCityAreaObj: { ...emptyAddress(), latitude: null, longitude: null } as LocatedAddress,
  canModify: true,
  nextVisitTime: '',
  params: emptyParams(pageType),
})

export type CustomerForm = ReturnType<typeof emptyForm>
