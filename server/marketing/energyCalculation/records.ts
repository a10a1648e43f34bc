/*
 * Keeps the routes, the latest results for each pair of route and truck, and the pairs each member
 * has calculated with. A route's mileage, times and altitudes are measured from its GPX tracks,
 * and the predictions, charging stops and costs build on them. The demo data follows the same
 * path: results are calculated from a demo route, and usages are derived from the demo results.
 * Routes are visible throughout an organisation, while `ownCondition` narrows them to the member
 * who made them.
 */
import type {
  ConditionFigures,
  ConditionRecord,
  EnergyPredictionRecord,
  Pair,
  PaybackParams,
  PaybackResult,
  ReplenishmentPlan,
  TcoResultRecord,
} from '@/api/marketing/energyCalculation'
import { cast, type Actor } from '@server/core/cast'
import { nowText, timeAgo } from '@server/core/clock'
import { collection } from '@server/core/database'
import { demoPhoto } from '@server/core/files'
import { visible } from '@server/core/records'
import { refuseUnless } from '@server/core/refusal'
import type { Call } from '@server/core/serve'
import { truckOf } from './catalogue'
import { planStops, predict } from './driving'
import { compareCosts, defaultTaxRates, payBack } from './money'
import { samples, summaryOf, trackOf } from './tracks'

/** A transport's route there and back, with its loads, weather and roads. */
export type Condition = Omit<ConditionRecord, 'id' | 'isOwner'> &
  ConditionFigures & { memberId: number; orgId: number; createTime: string }

/** The fields of a condition that are measured from its tracks. */
export function measurementsOf(tracks: Pick<Condition, 'outGpx' | 'backGpx'>, orgId: number) {
  // Reads the tracks in the order out, back. `trackOf` refuses a file that is missing or belongs
  // to another organisation, so no condition gets measurements without both tracks. The altitudes
  // are those of the outward trip alone; times are in hours and distances in km.
  const [out, back] = [tracks.outGpx, tracks.backGpx].map(key => summaryOf(trackOf(key, orgId)))
  const { startAltitude, destAltitude } = out
  return {
    startAltitude,
    destAltitude,
    outMileage: out.totalDistance,
    backMileage: back.totalDistance,
    outTime: out.return_time,
    backTime: back.return_time,
  }
}

/**
 * Builds a whole condition from little: the route picks a pair of sample tracks, and the age is in
 * days before now.
 */
function demoCondition(
  { memberId, orgId }: Actor,
  name: string,
  route: '短途' | '长途',
  age: number,
): Condition {
  // The name needs exactly three parts joined by hyphens. "北岭砂石-北岭矿区-临港搅拌站" gives the customer
  // 北岭砂石, the start 北岭矿区 and the destination 临港搅拌站.
  const [customer, start, dest] = name.split('-')
  const tracks = { outGpx: samples[`${route}去程.gpx`], backGpx: samples[`${route}返程.gpx`] }
  return {
    memberId,
    orgId,
    name,
    customer,
    start,
    dest,
    description: '',
    createTime: timeAgo(age, 'day'),
    ...tracks,
    ...measurementsOf(tracks, orgId),
    logo: demoPhoto(customer),
    routePic: null,
    country: 'China',
    flag: null,
    symbol: '¥',
    currenciesName: 'CNY',
    trailerType: 1,
    rtSameRoad: 1,
    isPredict: 0,
    outTotalWeight: 30,
    outAtmosphereTemperature: 18,
    outWindSpeed: 3,
    outWindDirection: -1,
    outPavementCondition: 1,
    outGpxSmoothfactor: 1,
    outGpxSlopeLimit: '-20~20',
    outMixedDetails: [],
    backTotalWeight: 8,
    backAtmosphereTemperature: 18,
    backWindSpeed: 3,
    backWindDirection: 1,
    backPavementCondition: 1,
    backGpxSmoothfactor: 1,
    backGpxSlopeLimit: '-20~20',
    backMixedDetails: [],
  }
}

/**
 * `demoResults` finds its route by the customer 恒远物流, so renaming that entry would leave it
 * without a condition.
 */
export const conditions = collection<Condition>('routeConditions', () => [
  demoCondition(cast.salesperson, '恒远物流-澄湾港-岚川园区', '长途', 2),
  demoCondition(cast.salesperson, '北岭砂石-北岭矿区-临港搅拌站', '短途', 9),
  demoCondition(cast.provinceManager, '泰田物流-城东仓-临港码头', '短途', 5),
])

export const seenConditions = visible(conditions, '工况', (condition, { org }) => condition.orgId === org.id)

/** The caller's own condition. A colleague's is refused. */
export function ownCondition(id: number | undefined, call: Call, refusal = '只能计算自己创建的工况') {
  // Looks among the routes of the caller's organisation first and compares the member afterwards.
  // A colleague's route therefore meets the given refusal, while one of another organisation isn't
  // found at all.
  const condition = seenConditions(call).need(id)
  refuseUnless(condition.memberId === call.member.id, refusal)
  return condition
}

/** The latest results of a condition and a truck. */
export interface Results {
  /**
   * Each part is absent until it has been calculated, and the parts come and go independently.
   */
  prediction?: EnergyPredictionRecord
  stops?: ReplenishmentPlan
  tco?: TcoResultRecord
  /**
   * Holds the inputs beside the outcome, so a stored calculation can be filled in again.
   */
  payback?: PaybackParams & PaybackResult
}

/**
 * Calculates one complete set of results with the real functions, so the demo figures agree with
 * the demo route. The prediction has to come first, because both cost calculations take their
 * consumption from it.
 */
function demoResults(): (Pair & Results)[] {
  const [condition] = conditions.demo(one => one.customer === '恒远物流')
  const pair = { conditionId: condition.id, vehicleModel: 'E440' }
  const truck = truckOf('E440')
  const prediction = predict(condition, truck)
  const stops = { ...pair, regionalExtremeTemperature: -5, refuelPointList: [] }
  const common = { ...pair, symbol: '¥', currenciesName: 'CNY', vehicleNum: 10, tirpNum: 1 }
  const out = condition.outMileage
  const back = condition.backMileage
  // Consumption is rounded to two decimals and turned back into a number: 1.2345 becomes "1.23"
  // and then 1.23. Both trucks drive the same measured distances, so the costs differ by energy,
  // price and emissions, not by route.
  const tco = compareCosts({
    ...common,
    yearWorkDays: 300,
    carbonIntegralBenefit: 80,
    oilOutMileage: out,
    oilBackMileage: back,
    oilOutEnergyConsumption: 0.36,
    oilBackEnergyConsumption: 0.24,
    oilEnergyPrice: 6.8,
    oilVehiclePrice: 380_000,
    oilCarbonEmissionCoefficient: 0.00268,
    electricOutMileage: out,
    electricBackMileage: back,
    electricOutEnergyConsumption: +prediction.outEnergyConsumption!.toFixed(2),
    electricBackEnergyConsumption: +prediction.backEnergyConsumption!.toFixed(2),
    electricEnergyPrice: 0.95,
    electricVehiclePrice: 618_000,
    electricCarbonEmissionCoefficient: 0.00025,
  })
  // Kept in a variable because it is used twice: as the input of `payBack`, and stored together
  // with what that returns.
  const transport = {
    ...common,
    ...defaultTaxRates,
    vehiclePrice: 618_000,
    buyCarFirstPay: 20,
    yearInterestRate: 6,
    repaymentPeriod: 36,
    hangCarPrice: 90_000,
    buyCarHangCarFirstPay: 30,
    hangCarYearInterestRate: 6,
    hangCarRepaymentPeriod: 24,
    chargePileBuildNum: 4,
    chargePileSingleBuildPrice: 120_000,
    siteCost: 0,
    electricityPrice: 0.7,
    servicePrice: 0.25,
    lineTotalMileage: prediction.totalMileage,
    monthWorkDays: 25,
    averageTransportVolume: 30,
    freightPrice: 85,
    energyConsumption: +prediction.compEnergyConsumption.toFixed(2),
    tirpDriverSalary: 450,
    vehicleInsuranceYear: 24_000,
    managementNum: 2,
    managementAvgSalary: 8000,
    vehicleRepairFee: 500,
    vehicleTireChangeFee: 2000,
    vehicleRiskReserve: 500,
    vehicleOtherFee: 300,
  }
  return [
    {
      ...pair,
      prediction,
      stops: { ...stops, ...planStops(condition, truck, stops) },
      tco: { ...tco, ecTime: timeAgo(1, 'day') },
      payback: { ...transport, ...payBack(transport) },
    },
  ]
}

export const results = collection<Pair & Results>('routeResults', demoResults)

/**
 * Both fields have to match exactly. A pair that was never calculated gives undefined, which
 * `validResults` takes as empty results.
 */
export const resultsOf = ({ conditionId, vehicleModel }: Pair) =>
  results.find(one => one.conditionId === conditionId && one.vehicleModel === vehicleModel)

/** The results, without costs that have to be calculated again since the route has changed. */
export const validResults = ({ tco, payback, ...others }: Results = {}): Results => ({
  ...others,
  tco: tco?.electricOutMileage ? tco : undefined,
  payback: payback?.lineTotalMileage ? payback : undefined,
})

/** The pairs of condition and truck with which each member has calculated. */
export const usages = collection<Pair & { memberId: number; time: string }>('routeUsages', () =>
  results.demo().map(({ conditionId, vehicleModel }) => ({
    conditionId,
    vehicleModel,
    memberId: cast.salesperson.memberId,
    time: timeAgo(1, 'day'),
  })),
)

/** Stores new results, and lists the pair in the member's history. */
export function storeResults({ conditionId, vehicleModel }: Pair, latest: Results, { member }: Call) {
  // The condition must exist, since its country takes part in finding the truck; without it this
  // line throws.
  const truck = truckOf(vehicleModel, conditions.get(conditionId)!.country)
  const pair = { conditionId, vehicleModel: truck.modelId }
  const memberId = member.id
  const usage = usages.find(
    one => one.memberId === memberId && one.conditionId === conditionId && one.vehicleModel === vehicleModel,
  )
  // The time is that of the insertion. A usage found above is left as it is.
  if (!usage) usages.insert({ ...pair, memberId, time: nowText() })
  // Hands over the record that the pair already has, if there is one, so that the pair doesn't get
  // a second.
  results.upsert(resultsOf(pair), { ...pair, ...latest })
}
