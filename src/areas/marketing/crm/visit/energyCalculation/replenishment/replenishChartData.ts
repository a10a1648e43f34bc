import type { ReplenishmentPlan } from '@/api/marketing/energyCalculation'
import { formatNum, say, transfomKmList } from '@/areas/marketing/crm/visit/energyCalculation/common'
import {
  curve,
  distanceAxis,
  filledCurve,
  frame,
  inks,
  valueAxis,
} from '@/areas/marketing/crm/visit/energyCalculation/component/chartParts'

/** The range of the energy axis: up to the next of 5, 10, 20 … 90, 100, 200 …, in five steps like the axis of the SOC. */
function energyRange(energies: number[]) {
  const largest = Math.max(1, ...energies)
  if (!energies.length || largest > 900_000) return {}
  const unit = largest <= 5 ? 5 : 10 ** Math.max(1, Math.floor(Math.log10(largest)))
  const max = Math.ceil(largest / unit) * unit
  return { min: 0, max, interval: max / 5 }
}

export function createReplenshChart(samples: ReplenishmentPlan['erppMileSocEnergyList']) {
  const given = samples?.length ? samples : undefined
  const energies = given?.map(({ energy }) => formatNum(energy))
  return {
    ...frame('', { right: '4%', bottom: '10%' }),
    xAxis: {
      ...distanceAxis(given && transfomKmList(given.map(({ mileage }) => mileage))),
      nameLocation: 'middle',
      nameGap: 24,
    },
    yAxis: [
      valueAxis('SOC(%)', { min: 0, max: 100, interval: 20 }),
      valueAxis('kwh', energyRange(energies?.filter(energy => typeof energy === 'number') ?? [])),
    ],
    series: [
      curve(
        say('soc'),
        inks.orange,
        given?.map(({ soc }) => Math.round(soc) || 0),
      ),
      { ...filledCurve(say('energyPowerConsuption'), inks.blue, energies), yAxisIndex: 1 },
    ],
  }
}
