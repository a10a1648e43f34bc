import type { EnergyPredictionRecord, Profile } from '@/api/marketing/energyCalculation'
import {
  say,
  transfomKmList,
  transfomNumList,
  type EnergyText,
} from '@/areas/marketing/crm/visit/energyCalculation/common'
import {
  distanceAxis,
  filledCurve,
  frame,
  inks,
  line,
  valueAxis,
} from '@/areas/marketing/crm/visit/energyCalculation/component/chartParts'

/** The distances in km, and the values of both trips. */
interface Profiles {
  mileage?: number[]
  go?: number[]
  back?: number[]
}

/** Reads a profile from its JSON text. Undefined if that can't be read. */
function readProfile(text: string | undefined, profile: Profile) {
  try {
    const lists = JSON.parse(text!)
    return { mileage: transfomKmList(lists.mileage), values: transfomNumList(lists[profile.toLowerCase()]) }
  } catch {
    return undefined
  }
}

/** The profiles of both trips, along the longer one. Without a return trip there are none. */
export function formatChartData(prediction: EnergyPredictionRecord, profile: Profile): Profiles {
  const [go, back] = [prediction[`outMile${profile}`], prediction[`backMile${profile}`]].map(text =>
    readProfile(text, profile),
  )
  if (!back) return {}
  return {
    mileage: (go && go.mileage.length > back.mileage.length ? go : back).mileage,
    go: go?.values,
    back: back.values,
  }
}

const beyond20 = (lastKm: number) => lastKm > 20

const chart = (
  title: EnergyText,
  { go, back }: Profiles,
  draw: typeof line,
  returnInk: typeof inks.blue,
) => ({
  ...frame(say(title)),
  series: [draw(say('goTrip'), inks.blue, go), draw(say('returnTrip'), returnInk, back)],
})

export const createSpeedChart = (profiles: Profiles) => ({
  ...chart('mileage_speed', profiles, filledCurve, inks.orange),
  xAxis: distanceAxis(profiles.mileage),
  yAxis: valueAxis('km/h'),
})

export const createAltitudeChart = (profiles: Profiles) => ({
  ...chart('mileage_altitude', profiles, filledCurve, inks.cyan),
  xAxis: distanceAxis(profiles.mileage, beyond20),
  yAxis: valueAxis('m', {
    min: Math.min(...(profiles.go?.length ? profiles.go : [0]), ...(profiles.back ?? [])),
  }),
})

export const createElectricityChart = (profiles: Profiles) => ({
  ...chart(
    'mileage_energy',
    profiles,
    (...parts) => ({ ...line(...parts), showAllSymbol: true, symbolSize: 3 }),
    inks.cyan,
  ),
  xAxis: distanceAxis(profiles.mileage, beyond20),
  yAxis: valueAxis('kWh'),
})
