/*
 * Holds the rules of the condition form apart from its page: what a blank draft contains, what is
 * submitted, what counts as changed and what is missing. A stored condition becomes a `Draft`
 * through `draftOf`, is edited there, and turns back into a record through `getSumitData`, which
 * both saving and comparing rely on. A condition's name is its parts joined by hyphens, and the
 * functions at the end take it apart, join it and check it.
 */
import { isEqual, mapValues, pick, pickBy } from 'es-toolkit'
import {
  mixedRoad,
  trips,
  type ConditionName,
  type ConditionRecord,
  type Trip,
} from '@/api/marketing/energyCalculation'
import { checkTrip, editedRoad, savedRoad, type MixedRoad } from '@/api/marketing/mixedRoads'
import { isEmpty } from '@/utils/form'
import {
  getPlaceHolderText,
  say,
  type EnergyText,
  type PromptKind,
} from '@/areas/marketing/crm/visit/energyCalculation/common'
import type { Tracks } from '@/areas/marketing/crm/visit/energyCalculation/component/mapData'

/**
 * A function and not a constant, so that no two drafts share the arrays in it.
 */
const blankCondition = (): ConditionRecord => ({
  name: '',
  customer: '',
  start: '',
  dest: '',
  description: '',
  logo: '',
  country: null,
  flag: null,
  currenciesName: '',
  symbol: '',
  trailerType: 1,
  rtSameRoad: 1,
  startAltitude: null,
  destAltitude: null,
  isPredict: 0,
  routePic: null,
  outTotalWeight: null,
  outAtmosphereTemperature: null,
  outWindSpeed: 0,
  outWindDirection: 0,
  outPavementCondition: null,
  outGpx: null,
  outGpxSmoothfactor: 1,
  outGpxSlopeLimit: '-20~20',
  outMileage: null,
  outTime: null,
  outMixedDetail: null,
  outMixedDetails: [],
  backTotalWeight: null,
  backAtmosphereTemperature: null,
  backWindSpeed: 0,
  backWindDirection: 0,
  backPavementCondition: null,
  backGpx: null,
  backGpxSmoothfactor: 1,
  backGpxSlopeLimit: '-20~20',
  backMileage: null,
  backTime: null,
  backMixedDetail: null,
  backMixedDetails: [],
})

/** A condition that is being edited. Each chosen condition has a draft of its own. */
export interface Draft {
  form: ConditionRecord
  /** The condition as it was last loaded or saved. */
  saved?: ConditionRecord
  /**
   * The segments as they are edited. `getSumitData` takes them from here and overrides the
   * `MixedDetails` of `form`.
   */
  roads: Record<Trip, MixedRoad>
  tracks: Tracks
}

/**
 * `form` is a shallow copy, so setting its fields leaves `saved` as it was for the later
 * comparison.
 */
export const draftOf = (saved?: ConditionRecord): Draft => ({
  form: { ...blankCondition(), ...saved },
  saved,
  roads: { out: editedRoad(saved?.outMixedDetails), back: editedRoad(saved?.backMixedDetails) },
  tracks: {},
})

/**
 * Segments go along only for a trip on mixed roads. Those left from an earlier choice are sent as
 * an empty list. The draft itself stays unchanged.
 */
export function getSumitData({ form, roads }: Draft): ConditionRecord {
  const segmentsOf = (trip: Trip) =>
    form[`${trip}PavementCondition`] === mixedRoad ? savedRoad(roads[trip], form[`${trip}Mileage`]) : []
  return { ...form, isPredict: 0, outMixedDetails: segmentsOf('out'), backMixedDetails: segmentsOf('back') }
}

/**
 * A trip whose road isn't mixed passes without a look at its segments.
 */
export const checkAll = ({ form, roads }: Draft) =>
  trips.every(
    trip => form[`${trip}PavementCondition`] !== mixedRoad || checkTrip(roads[trip], form[`${trip}Mileage`]),
  )

const ofEachTrip = [
  'TotalWeight',
  'AtmosphereTemperature',
  'WindSpeed',
  'WindDirection',
  'Gpx',
  'GpxSmoothfactor',
  'GpxSlopeLimit',
  'PavementCondition',
  'MixedDetails',
] as const
/** The fields whose changes count as unsaved. The others follow from them, or change with the name. */
const compared = [
  'id',
  'name',
  'country',
  'trailerType',
  'rtSameRoad',
  'logo',
  'routePic',
  ...trips.flatMap(trip => ofEachTrip.map(field => `${trip}${field}` as const)),
] as const

/**
 * A condition without an id was never stored and counts as changed. Otherwise the saved one takes
 * the same way through `draftOf` and `getSumitData`, so defaults and converted segments are equal
 * on both sides and only real edits differ.
 */
export const hasChanged = (draft: Draft) =>
  !draft.form.id ||
  !isEqual(pick(getSumitData(draft), compared), pick(getSumitData(draftOf(draft.saved)), compared))

/**
 * Kept apart because `nameErrors` requires these parts without the rest of the form.
 */
const requiredParts = {
  customer: ['customerName'],
  start: ['startName'],
  dest: ['endName'],
} satisfies Prompts
/**
 * The arguments for `getPlaceHolderText`; without a kind it prompts for input.
 */
type Prompts = Partial<Record<keyof ConditionRecord, [label: EnergyText, kind?: PromptKind]>>
const required = {
  name: ['condName', 'change'],
  ...requiredParts,
  country: ['conntry', 'change'],
  trailerType: ['traillersNumber', 'change'],
  rtSameRoad: ['tripForGoAndReturn', 'change'],
  logo: ['companyLog', 'upload'],
  outTotalWeight: ['goGoodsWeight'],
  outAtmosphereTemperature: ['goTemperature'],
  outWindSpeed: ['goWindSpeed'],
  outWindDirection: ['windType', 'change'],
  outPavementCondition: ['goRoadCondtion', 'change'],
  outGpx: ['roadFile', 'upload'],
  outGpxSmoothfactor: ['settingRoute', 'set'],
  backTotalWeight: ['returnGoodsWeight'],
  backAtmosphereTemperature: ['returnTemperature'],
  backWindSpeed: ['returnWindSpeed'],
  backWindDirection: ['windType', 'change'],
  backPavementCondition: ['returnRoadCondtion', 'change'],
  backGpx: ['roadFile', 'upload'],
  backGpxSmoothfactor: ['settingRoute', 'set'],
} satisfies Prompts

export type Errors = Partial<Record<keyof ConditionRecord, string>>

/**
 * Only empty fields get an entry, so an empty object means that nothing is missing.
 */
const missing = (form: Partial<ConditionRecord>, prompts: Prompts): Errors =>
  mapValues(
    pickBy(prompts, (_, field) => isEmpty(form[field])),
    prompt => getPlaceHolderText(...prompt!),
  )

export function conditionErrors(form: ConditionRecord) {
  const errors = missing(form, required)
  // `null <= 0` is true, so an empty weight gets here too. `??=` keeps its prompt, while -5 gets
  // the message about the number.
  for (const field of ['outTotalWeight', 'backTotalWeight'] as const)
    if (form[field]! <= 0) errors[field] ??= say('numberGreaterThan0')
  if (Math.abs(form.backAtmosphereTemperature!) >= 50)
    errors.backAtmosphereTemperature = say('temperatureRange')
  return errors
}

export const nameParts = [
  ['customer', 'customerName'],
  ['start', 'startName'],
  ['dest', 'endName'],
  ['description', 'remarker'],
] as const

/**
 * "A-B-C" gives an empty description, and "A" alone leaves the last three empty. Anything after a
 * fourth hyphen is dropped.
 */
export function conditionNameToFourField(name: string): ConditionName {
  const [customer, start = '', dest = '', description = ''] = name.split('-')
  return { name, customer, start, dest, description }
}

/**
 * An empty description leaves no hyphen at the end: "A-B-C" and not "A-B-C-".
 */
export const joinedName = ({ customer, start, dest, description }: ConditionName) =>
  [customer, start, dest, ...(description ? [description] : [])].join('-')

/**
 * A name equal to the current one is an error too, so a renaming has to change something.
 */
export function nameErrors(renamed: ConditionName, currentName: string) {
  const errors = missing(renamed, { name: ['condName'], ...requiredParts })
  if (renamed.name === currentName) errors.name = say('conditionNameNotModify')
  return errors
}
