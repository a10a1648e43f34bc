import { round } from 'es-toolkit'
import { del, get, ok200, post, put, type Declaration } from '@/api/operation'
import type { Check } from '@/utils/checks'
import type { CodeOf } from '@/utils/codes'

/** The page's language, in which servers answer. The back-end loads this module too, without a page. */
export function getLanguage() {
  const language = globalThis.document?.documentElement.lang || 'zh-Hans'
  return { en: 'en-CN', 'zh-Hans': 'zh-CN' }[language] ?? language
}

const always = {
  get language() {
    return getLanguage()
  },
}
export const portal: Declaration = { ...ok200, always }

type Figure = number | null

// Route conditions

/** The `PavementCondition` of a trip whose segments have their own. */
export const mixedRoad = 0

/** The last segment may have no start. Its `endMileage` is then the distance that the other segments don't cover. */
export interface MixedRoadSegment {
  startMileage: Figure
  endMileage: Figure
  pavementCondition: Figure
}

export const trips = ['out', 'back'] as const
export type Trip = (typeof trips)[number]

type TripFigure =
  | 'TotalWeight'
  | 'AtmosphereTemperature'
  | 'WindSpeed'
  /** 1 with the wind, -1 against it, 0 not considered. */
  | 'WindDirection'
  /** 1 to 6, or `mixedRoad`. */
  | 'PavementCondition'
  /** How much the track's altitudes are smoothed, from 0 to 10. */
  | 'GpxSmoothfactor'
  /** In km. */
  | 'Mileage'
  /** In hours. */
  | 'Time'

/** Calculations need a condition that has all of these. */
export type ConditionFigures = Record<`${Trip}${TripFigure}`, number>

export interface ConditionName {
  name: string
  customer: string
  start: string
  dest: string
  description: string
}

/** The route of a transport, there and back, and what it is driven with. `…GpxSlopeLimit` is in percent: "-20~20". */
export interface ConditionRecord
  extends
    ConditionName,
    Record<keyof ConditionFigures, Figure>,
    Record<`${Trip}Gpx`, string | null>,
    Record<`${Trip}GpxSlopeLimit`, string>,
    Record<`${Trip}MixedDetails`, MixedRoadSegment[]> {
  id?: number
  logo: string
  country: string | null
  flag: string | null
  currenciesName: string
  symbol: string
  /** How many trailers there are: 1 or 2. */
  trailerType: number
  /** 1: the way back is the same, 0: another. */
  rtSameRoad: number
  startAltitude: Figure
  destAltitude: Figure
  /** Always 0. */
  isPredict: number
  /** These two go back to the server unchanged. The segments are in `outMixedDetails`. */
  outMixedDetail?: string | null
  backMixedDetail?: string | null
  routePic: string | null
  isOwner?: boolean
}

export interface Country {
  name: string
  flag: string
  symbol: string
  currenciesName: string
}

/** Distances in km, the time in hours, the points in GCJ-02. */
export interface GpxRouteInfo {
  startAltitude: number
  destAltitude: number
  totalDistance: number
  inflections: { mileage: number; avgSpeed: number; avgAltitude: number }[]
  point: { longitude: number; latitude: number }[]
  return_time: number
}

export const saveCondition = post<ConditionRecord, number>('api/driving/v1/portal/condition', portal)
export const updateCondition = put<ConditionRecord>('api/driving/v1/portal/condition', portal)
export const updateCondtionName = post<ConditionName & { id: number }>(
  'api/driving/v1/portal/condition/updateName',
  portal,
)
export const ownConditions = get<void, ConditionRecord[] | undefined>(
  'api/driving/v1/portal/condition',
  portal,
)
export const conditionsByName = get<{ name: string }, ConditionRecord[] | undefined>(
  'api/driving/v1/portal/condition/queryByName',
  portal,
)
/** The user's own conditions, or with a `name` all of the organisation whose names contain it. */
export const queryCondition = async ({ name }: { name?: string } = {}) =>
  (await (name ? conditionsByName({ name }) : ownConditions())) ?? []

export const getCountryList = get<{ width: '40' }, Country[]>(
  'api/driving/v1/portal/condition/restcountries',
  portal,
)
/** Answers with the `routePic`. */
export const uploadMapScreenshot = post<{ data: string }, string | undefined>(
  'api/driving/v1/portal/condition/uploadBase64Image',
  { ...portal, megabytes: 10 },
)
/** Answers with the `gpxFilePath`. The text is a third longer than the file. */
export const uploadGpxFileBase64 = post<{ data: string; name: string }, string | undefined>(
  'api/driving/v1/portal/gpx/dataFileUpload',
  { ...portal, timeOut: 600_000, megabytes: 68 },
)
/** An answer may be JSON text. */
export const getGpxInfo = get<{ gpxFilePath: string }, GpxRouteInfo | string>(
  'api/driving/v1/portal/gpx/parseByPython',
  { always },
)

// Trucks and the history

export interface TruckTypeRecord {
  modelId: string
  name: string
  series: string
  code?: string | number
  /** 1 flat, 2 high, 3 half-height. */
  topType?: number | string
  specifications?: string
  axleDistance?: string
  size?: string
  totalWeight?: string
  weight?: string
  maxSpeed?: string
  groundClearance?: string
  batteryCapacity?: string
  motor?: string
  energySupply?: string
  gearbox?: string
  chargeTime?: string
  frame?: string
  axleRatio?: string
  sprocket?: string
  takeUp?: string
  body?: string
}

/** Whether there are results for energy consumption, charging stops, total costs and payback. */
export type Calculation = 'isEcp' | 'isErpp' | 'isTco' | 'isBcc'
export interface HistoryTruckEntry extends Record<Calculation, boolean> {
  modelId: string
  name: string
}
export interface ConditionHistoryEntry {
  id: number
  name: string
  createTime: string
  vmList?: HistoryTruckEntry[]
}

export const allTruckType = get<{ country: string; language?: string }, TruckTypeRecord[] | undefined>(
  'api/driving/v1/portal/tmodel',
  portal,
)
/** The user's own conditions, and those that he has calculated with. */
export const getHistorycondition = get<void, ConditionHistoryEntry[] | undefined>(
  'api/driving/v1/portal/hisCondition',
  portal,
)
/** Deletes the user's own condition with its results, for everybody. A colleague's only leaves his history. */
export const deleteHistoryCondtion = del<{ conditionId: number }>('api/driving/v1/portal/hisCondition', ok200)
/** Deletes only the results with one truck model. The condition stays. */
export const deleteHistoryCondtionTruck = del<Pair>('api/driving/v1/portal/hisCondition/vm', ok200)

// Energy prediction and charging stops

/** Every calculation is for one condition and one truck model. Queries answer with a list, the latest result first. */
export interface Pair {
  conditionId: number
  conditionName?: string
  vehicleModel: string
}

export const taskResults = { running: 0, done: 1 } as const

/** A calculation. While it runs, it has a `taskId`. */
export interface Task {
  result: CodeOf<typeof taskResults>
  taskId?: string
}

export type Profile = 'Speed' | 'Altitude' | 'Energy' | 'Soc'
/** Each profile is the JSON text of `mileage` in metres, and a list named as the profile in lower case. */
export interface EnergyPredictionRecord
  extends
    Task,
    Partial<Record<`${Trip}Mile${Profile}`, string>>,
    Partial<Record<`${Trip}${'EnergyConsumption' | 'Time' | 'Load'}`, number>> {
  compEnergyConsumption?: number
  totalMileage?: number
}

export const predictionForecast = post<Pair>('api/driving/v1/portal/ecp/forecast', {
  ...portal,
  neverAsks: true,
})
export const predictionQuery = get<Pair, EnergyPredictionRecord[] | undefined>(
  'api/driving/v1/portal/ecp',
  portal,
)

export const pointTypes = { onTheWay: 0, start: 1, end: 2 }

/** Where a truck may stop to charge. */
export interface RefuelPoint {
  name: string
  /** Km from the start. */
  distance?: Figure
  /** One of `pointTypes`. */
  type?: number
  /** 1: designated by the user. */
  isPreset?: number
  longitude?: number
  latitude?: number
}

/** A point of the finished plan. `canRefuel` and `isShow` are 1 or 0. */
export interface RefuelPointData {
  /** The names of the points at both ends of the leg: "A-B". */
  areaSegment?: string
  type: number
  pileNo?: number
  canRefuel: number
  isShow: number
  /** The battery's charge in percent, on arrival and on departure. */
  soc?: number
  endSoc?: number
  /** The energy and length of the leg that ends here, in kWh and metres. */
  energy?: number
  mileage?: number
}

export interface ReplenishmentParams extends Pair {
  regionalExtremeTemperature: number
  refuelPointList: RefuelPoint[]
}
export interface ReplenishmentPlan extends ReplenishmentParams, Task {
  routePic?: string
  erppMileSocEnergyList?: { mileage: number; soc: number; energy: number }[]
  refuelPointDataList?: RefuelPointData[]
}

/** Checks the coldest temperature that a plan reckons with. */
export const temperatureChecks = (
  temperature: Figure,
  text: (key: 'inputTip' | `extremeLowTemperature${'' | 'Range' | 'Range2'}`) => string,
): Check[] => [
  [temperature == null, text('inputTip') + text('extremeLowTemperature')],
  [Math.abs(temperature!) > 50, text('extremeLowTemperatureRange')],
  [round(temperature!, 1) !== temperature, text('extremeLowTemperatureRange2')],
]

export const replenishmentForecast = post<ReplenishmentParams>('api/driving/v1/portal/erpp/forecast', {
  ...portal,
  neverAsks: true,
})
export const replenishmentQuery = get<Pair, ReplenishmentPlan[] | undefined>(
  'api/driving/v1/portal/erpp',
  portal,
)
/** @open the parameters */
export const saveReplenishmentImage = post<Pair & { routePic: string }>(
  'api/driving/v1/portal/erpp/updateErppRoutePic',
  portal,
)

// Total cost of ownership

export const positiveTcoFields = [
  'tirpNum',
  'vehicleNum',
  'yearWorkDays',
  'oilOutEnergyConsumption',
  'oilBackEnergyConsumption',
  'oilEnergyPrice',
  'oilVehiclePrice',
  'oilCarbonEmissionCoefficient',
  'electricOutEnergyConsumption',
  'electricBackEnergyConsumption',
  'electricOutMileage',
  'electricBackMileage',
  'electricEnergyPrice',
  'electricVehiclePrice',
  'electricCarbonEmissionCoefficient',
] as const
export type TcoField = (typeof positiveTcoFields)[number] | 'carbonIntegralBenefit'

export type Currency = Pick<Country, 'symbol' | 'currenciesName'>

export interface TcoParams
  extends Pair, Currency, Record<TcoField | 'oilOutMileage' | 'oilBackMileage', number> {
  /** In years. None for a truck that never pays back. */
  differenceBackPeriod?: Figure
  carbonBenefit?: Figure
}

/** Cumulative, in ten thousands. */
export type YearlyCosts = { year: number; cost: number }[]
export interface TcoResultRecord extends TcoParams {
  oilCostList?: YearlyCosts
  electricCostList?: YearlyCosts
  oilCarbonBenefitList?: YearlyCosts
  /** The difference of the fuel costs, despite its name. */
  electricCarbonBenefitList?: YearlyCosts
  ecTime: string
}

export const tcoForecast = post<TcoParams, TcoResultRecord | undefined>(
  'api/driving/v1/portal/tcoec/forecast',
  { ...portal, neverAsks: true },
)
export const tcoQuery = get<Pair, TcoResultRecord[] | undefined>('api/driving/v1/portal/tcoec', portal)
/** The latest result of each truck on a condition. */
export const tcoHistory = get<Omit<Pair, 'vehicleModel'>, TcoResultRecord[] | undefined>(
  'api/driving/v1/portal/tcoec/queryByName',
  portal,
)

// Investment payback

/**
 * Each parameter's label among the `sceneEnergy` texts, and its rule; in the order in which they are checked. The form's
 * `groups` cut them into sections.
 */
export const paybackFields = {
  vehicleNum: ['vehicleNum', 'positive'],
  vehiclePrice: ['truckUnitPrice', 'positive'],
  buyCarFirstPay: ['downPaymentRatio', 'percent'],
  yearInterestRate: ['annualizedInterestRate', 'percent'],
  repaymentPeriod: ['repaymentCycle', 'positive'],
  hangCarPrice: ['trailerUnitPrice', 'positive'],
  buyCarHangCarFirstPay: ['trailerDownPaymentRatio', 'percent'],
  hangCarYearInterestRate: ['trailerAnnualizedInterestRate', 'percent'],
  hangCarRepaymentPeriod: ['trailerRepaymentCycle', 'positive'],
  chargePileBuildNum: ['chargingStationsNumber', 'positive'],
  chargePileSingleBuildPrice: ['costPerChargingPile', 'positive'],
  siteCost: ['venueFee', 'required'],
  electricityPrice: ['electricityPricePerUnit', 'positive'],
  servicePrice: ['serviceFeeUnitPrice', 'required'],
  lineTotalMileage: ['totalMileageOfTheRoute', 'positive'],
  monthWorkDays: ['monthlyOperatingDaysOfBicycles', 'days'],
  tirpNum: ['numberOfDailyOperatingTripsPerBicycle', 'positive'],
  averageTransportVolume: ['averageTransportationVolumePerTrip', 'positive'],
  freightPrice: ['shippingCostPerTonUnitPriceIncludingTax', 'positive'],
  energyConsumption: ['energyConsumptionPerKilometer', 'positive'],
  tirpDriverSalary: ['driverSalary', 'positive'],
  vehicleInsuranceYear: ['vehicleInsurance', 'positive'],
  managementNum: ['numberOfManagementPersonnel', 'positive'],
  managementAvgSalary: ['averageSalaryOfManagementPersonnel', 'positive'],
  vehicleRepairFee: ['vehicleMaintenanceCosts', 'positive'],
  vehicleTireChangeFee: ['tireReplacementFee', 'positive'],
  vehicleRiskReserve: ['riskProvision', 'positive'],
  vehicleOtherFee: ['otherExpenses', 'required'],
  vehiclePurchaseTax: ['vehiclePurchaseTax', 'required'],
  vehicleValueAddedTax: ['vehicleValueAddedTax', 'percent'],
  hangCarPurchaseTax: ['trailerPurchaseTax', 'percent'],
  hangCarValueAddedTax: ['totalrailerValueAddedTax', 'percent'],
  projectTotalValueAddedTax: ['valueAddedTaxOnTotalInvestment', 'percent'],
  monthIncomeTax: ['monthlyIncomeTaxrate', 'percent'],
  operationElectricityTax: ['operatingElectricityTariffRate', 'percent'],
  vehicleInsuranceTax: ['vehicleInsuranceTaxTate', 'percent'],
  tireChangeTax: ['tireReplacementTaxRate', 'percent'],
  monthCostComprehensiveTax: ['monthlyCostComprehensiveTaxRate', 'percent'],
} as const
export type PaybackField = keyof typeof paybackFields
export const paybackFieldNames = Object.keys(paybackFields) as PaybackField[]

type Texts =
  | (typeof paybackFields)[PaybackField][0]
  | 'inputTip'
  | 'mustBeGreaterThan0'
  | 'mustBeBetween1_100'
  | 'days_require_tip'

/** What is wrong with a parameter, in the words of the form and of the server alike. */
export function paybackFault(field: PaybackField, value: Figure | undefined, text: (key: Texts) => string) {
  const [label, rule] = paybackFields[field]
  if (value == null) return text('inputTip') + text(label)
  if (rule === 'positive' && value <= 0) return text(label) + text('mustBeGreaterThan0')
  if (rule === 'percent' && (value < 1 || value > 100)) return text(label) + text('mustBeBetween1_100')
  if (rule === 'days' && (value < 1 || value > 31)) return text('days_require_tip')
}

export interface PaybackParams extends Pair, Currency, Record<PaybackField, number> {
  country?: string
  symbolName?: string
  lineSingleSideMileage?: Figure
}

/** Amounts in ten thousands; the costs and the income are a month's. */
export interface PaybackResult {
  investment?: Partial<Record<'trucks' | 'trailers' | 'purchaseTax' | 'charging', number>>
  totalInvestment: number
  costs?: Partial<
    Record<
      | 'drivers'
      | 'electricity'
      | 'insurance'
      | 'management'
      | 'interest'
      | 'repairs'
      | 'tires'
      | 'risk'
      | 'other'
      | 'tax',
      number
    >
  >
  totalCost: number
  monthIncome: number
  monthProfit: number
  /** In years. None where the business makes no profit. */
  paybackPeriod: Figure
}

/** @open the answer */
export const investmentPaybackForecast = post<PaybackParams, PaybackResult | undefined>(
  'api/driving/v1/portal/bccec/forecast',
  { ...portal, neverAsks: true },
)
export const investmentPaybackResultGet = get<Pair, PaybackParams[] | undefined>(
  'api/driving/v1/portal/bccec',
  portal,
)
/** The tax rates with which a form begins. */
export const investmentPaybackTaxRateGet = get<
  { code: 'taxRate' },
  Partial<Record<PaybackField, number>> | undefined
>('api/driving/v1/portal/comm/getConfByCode', portal)

// Reports

/** Which calculation a report is about. */
export const entrances = { tco: 1, stops: 2, payback: 3 } as const
export const reportLanguages = ['zh-CN', 'en-CN', 'fr-CN', 'ar-CN', 'pt-CN', 'ru-CN'] as const

export interface ReportParams extends Pair {
  entrance: CodeOf<typeof entrances>
  language: (typeof reportLanguages)[number]
}

/** @open the `entrance` of a payback report */
export const createSolutionFile = get<ReportParams>('api/driving/v1/portal/tcoec/createFile', ok200)
/**
 * Once the report is ready: the slides, then the PDF, percent-encoded.
 * @open the `entrance` of a payback report
 */
export const getSolutionResult = get<ReportParams, { fileUrl?: string[] } | undefined>(
  'api/driving/v1/portal/tcoec/getPptFtpFile',
)
