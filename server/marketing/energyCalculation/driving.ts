import { clamp, meanBy, range, round, sumBy } from 'es-toolkit'
import {
  pointTypes,
  taskResults,
  trips,
  type ConditionFigures,
  type ConditionRecord,
  type EnergyPredictionRecord,
  type RefuelPoint,
  type RefuelPointData,
  type ReplenishmentParams,
  type Trip,
} from '@/api/marketing/energyCalculation'
import type { Truck } from './catalogue'
import { legsOf, trackOf, type TrackPoint } from './tracks'

type Condition = ConditionRecord & ConditionFigures & { orgId: number }

/** By road type, from 1. */
const rollingResistance = [0.007, 0.009, 0.014, 0.02, 0.028, 0.05]
const trailerTonnes = 6.5
/** Half the density of the air, times the truck's drag area. */
const drag = 3.4
const efficiency = 0.88
const recuperation = 0.6
/** The charge, in percent, below which no truck is sent on. */
const reserve = 15

/** The type of the road at this kilometre of a trip. */
function roadAt(condition: Condition, trip: Trip, km: number) {
  const segments = condition[`${trip}MixedDetails`]
  const segment =
    segments.find(
      ({ startMileage, endMileage }) => startMileage !== null && km >= startMileage && km <= endMileage!,
    ) ?? segments.at(-1)
  return condition[`${trip}PavementCondition`] || segment!.pavementCondition!
}

/** The legs of a trip, each with the kWh that the truck uses. */
function drive(condition: Condition, trip: Trip, truck: Truck, temperature: number, cuts?: number[]) {
  const legs = legsOf(trackOf(condition[`${trip}Gpx`], condition.orgId), cuts)
  const newtons =
    9810 * (truck.tonnes + condition.trailerType * trailerTonnes + condition[`${trip}TotalWeight`])
  const tailwind = condition[`${trip}WindSpeed`] * condition[`${trip}WindDirection`]
  const climate = 1 + 0.008 * Math.max(0, 15 - temperature) + 0.004 * Math.max(0, temperature - 28)
  const [lowest, highest] = condition[`${trip}GpxSlopeLimit`].split('~').map(percent => Number(percent) / 100)
  const smoothing = Math.trunc(condition[`${trip}GpxSmoothfactor`])

  return legs.map((leg, index) => {
    const around = legs.slice(Math.max(0, index - smoothing), index + smoothing + 1)
    const slope = clamp(
      meanBy(around, ({ from, to, km }) => (to.altitude - from.altitude) / km / 1000),
      lowest,
      highest,
    )
    const rolling = rollingResistance[roadAt(condition, trip, leg.from.km + leg.km / 2) - 1]
    const airSpeed = leg.speed / 3.6 - tailwind
    const work = ((newtons * (rolling + slope) + drag * airSpeed * Math.abs(airSpeed)) * leg.km) / 3600
    return { ...leg, energy: work > 0 ? (work / efficiency) * climate : work * recuperation }
  })
}

type Leg = ReturnType<typeof drive>[number]

/** The state of a trip at each step of so many kilometres, and at its end. */
function samplesOf(legs: Leg[], step: number) {
  const length = legs.at(-1)!.to.km
  const positions = [...range(1, Math.round(length / step)).map(index => index * step), length]
  return positions.map(km => {
    const soFar = (amount: (leg: Leg) => number) =>
      sumBy(legs, leg => amount(leg) * clamp((km - leg.from.km) / leg.km, 0, 1))
    return {
      km,
      speed: legs.findLast(leg => leg.from.km < km - 0.001)!.speed,
      altitude: legs[0].from.altitude + soFar(({ from, to }) => to.altitude - from.altitude),
      energy: soFar(leg => leg.energy),
    }
  })
}

/** The energy that a truck needs there and back, with the curves for the charts. */
export function predict(condition: Condition, truck: Truck) {
  const prediction: EnergyPredictionRecord = { result: taskResults.done }
  // Both trips have the same steps, since the charts draw them over the same distances.
  const step = Math.max(condition.outMileage, condition.backMileage) / 60
  const driven = trips.flatMap(trip => {
    const legs = drive(condition, trip, truck, condition[`${trip}AtmosphereTemperature`])
    const samples = samplesOf(legs, step)
    const mileage = samples.map(({ km }) => Math.round(km * 1000))
    const used = samples.map(({ energy }) => round(energy, 2))
    const profile = (values: Record<string, number[]>) => JSON.stringify({ mileage, ...values })
    prediction[`${trip}MileSpeed`] = profile({ speed: samples.map(({ speed }) => round(speed, 1)) })
    prediction[`${trip}MileAltitude`] = profile({
      altitude: samples.map(({ altitude }) => round(altitude, 1)),
    })
    prediction[`${trip}MileEnergy`] = profile({ energy: used })
    prediction[`${trip}MileSoc`] = profile({
      soc: used.map(kWh => round(clamp(100 - (100 * kWh) / truck.battery, 0, 100), 1)),
    })
    prediction[`${trip}EnergyConsumption`] = round(used.at(-1)! / legs.at(-1)!.to.km, 4)
    prediction[`${trip}Time`] = condition[`${trip}Time`]
    prediction[`${trip}Load`] = condition[`${trip}TotalWeight`]
    return legs
  })
  return {
    ...prediction,
    totalMileage: round(condition.outMileage + condition.backMileage, 2),
    compEnergyConsumption: round(sumBy(driven, leg => leg.energy) / sumBy(driven, leg => leg.km), 4),
  }
}

const { onTheWay, start, end } = pointTypes

/**
 * Plans the stops of a trip there and back in the coldest weather. The truck charges where the user says, and before
 * its battery runs low.
 */
export function planStops(
  condition: Condition,
  truck: Truck,
  { regionalExtremeTemperature, refuelPointList }: ReplenishmentParams,
) {
  /** Whether the user wants a charge at the start or the end. */
  const isDesignated = (type: number) => refuelPointList.some(point => point.type === type)
  const cuts = refuelPointList.filter(point => !point.type).map(point => point.distance!)
  const [out, back] = trips.map(trip =>
    drive(condition, trip, truck, regionalExtremeTemperature, trip === 'out' ? cuts : []),
  )

  const stops: RefuelPointData[] = []
  const planned: RefuelPoint[] = []
  const curve = [{ mileage: 0, soc: 100, energy: 0 }]
  const total = { km: 0, energy: 0 }
  let soc = 100
  let atLastStop = { ...total }
  let lastName = ''
  let piles = 0

  /** Adds a stop where the truck is now, and returns its name. */
  function addStop(type: number, charges: boolean) {
    const name = [`${piles + 1}号`, '起点', '终点'][type]
    stops.push({
      type,
      isShow: 1,
      canRefuel: +charges,
      pileNo: charges ? ++piles : undefined,
      areaSegment: `${lastName || name}-${name}`,
      soc: Math.round(soc),
      endSoc: charges ? 100 : Math.round(soc),
      energy: round(total.energy - atLastStop.energy, 2),
      mileage: Math.round((total.km - atLastStop.km) * 1000),
    })
    if (charges) soc = 100
    atLastStop = { ...total }
    lastName = name
    return name
  }
  /** Adds a stop for charging that the user hasn't designated. */
  const chargeAt = ({ longitude, latitude }: TrackPoint) =>
    planned.push({ name: addStop(onTheWay, true), type: onTheWay, isPreset: 0, longitude, latitude })
  /** The part of the battery that a leg takes, in percent. */
  const socUsed = ({ energy }: { energy: number }) => (100 * energy) / truck.battery

  /** Drives the legs, and charges at the designated kilometres and before the battery runs low. */
  function driveAlong(legs: typeof out, designated: number[]) {
    for (const leg of legs) {
      if (soc < 100 && soc - socUsed(leg) < reserve) chargeAt(leg.from)
      soc = clamp(soc - socUsed(leg), 0, 100)
      total.km += leg.km
      total.energy += leg.energy
      curve.push({ mileage: Math.round(total.km * 1000), soc: round(soc, 1), energy: round(total.energy, 2) })
      if (designated.includes(leg.to.km)) addStop(onTheWay, true)
    }
  }

  addStop(start, isDesignated(start))
  driveAlong(out, cuts)
  addStop(end, isDesignated(end) || soc - socUsed(back[0]) < reserve)
  driveAlong(back, [])
  addStop(start, false)
  return {
    result: taskResults.done,
    refuelPointList: [...refuelPointList, ...planned],
    refuelPointDataList: stops,
    erppMileSocEnergyList: curve,
  }
}
