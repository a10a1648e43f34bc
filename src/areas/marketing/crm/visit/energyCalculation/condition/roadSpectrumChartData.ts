import type { GpxRouteInfo } from '@/api/marketing/energyCalculation'
import { say, transfomNumList, type EnergyText } from '@/areas/marketing/crm/visit/energyCalculation/common'
import {
  distanceAxis,
  filledCurve,
  frame,
  inks,
  valueAxis,
} from '@/areas/marketing/crm/visit/energyCalculation/component/chartParts'

type Inflections = GpxRouteInfo['inflections'] | undefined

const column = (inflections: Inflections, field: keyof NonNullable<Inflections>[number]) =>
  inflections?.length ? transfomNumList(inflections.map(one => one[field])) : undefined

const chart = (
  inflections: Inflections,
  title: EnergyText,
  name: EnergyText,
  yAxis: object,
  values?: number[],
) => ({
  ...frame(say(title)),
  xAxis: distanceAxis(column(inflections, 'mileage')),
  yAxis,
  series: [filledCurve(say(name), inks.blue, values)],
})

export const createSpeedChart = (inflections: Inflections, isGo = true) =>
  chart(
    inflections,
    isGo ? 'goSpeed' : 'returnSpeed',
    'speed',
    valueAxis('km/h'),
    column(inflections, 'avgSpeed'),
  )

export function createAltitudeChart(inflections: Inflections, isGo = true) {
  const altitudes = column(inflections, 'avgAltitude')
  const min = Math.floor(Math.min(...(altitudes ?? [0])))
  return chart(
    inflections,
    isGo ? 'goAltitude' : 'returnAltitude',
    'altitude',
    valueAxis('m', { min }),
    altitudes,
  )
}
