import {
  positiveTcoFields,
  type Currency,
  type Pair,
  type TcoField,
  type TcoParams,
} from '@/api/marketing/energyCalculation'
import { missing, say, type EnergyText } from '@/areas/marketing/crm/visit/energyCalculation/common'
import { currencyOf } from '@/areas/marketing/crm/visit/energyCalculation/component/currency'

export type TcoForm = Record<TcoField, number | null> &
  Currency &
  Pick<TcoParams, 'differenceBackPeriod' | 'carbonBenefit'>

/** In a unit, "¤" stands for the currency. */
type Row = [field: TcoField, label: EnergyText, unit?: string, decimals?: number]

export const sections: [title: EnergyText, rows: Row[]][] = [
  [
    'operation',
    [
      ['vehicleNum', 'vehicleNum', '', 0],
      ['tirpNum', 'numberOfDailyOperatingTripsPerBicycle'],
      ['yearWorkDays', 'yearWorkDays', '', 0],
      ['electricOutMileage', 'goMileage', 'km'],
      ['electricBackMileage', 'returnMileage', 'km'],
      ['carbonIntegralBenefit', 'carbonPrice', '¤/t'],
    ],
  ],
  [
    'fuelTruck',
    [
      ['oilOutEnergyConsumption', 'goFuel', 'L/km', 3],
      ['oilBackEnergyConsumption', 'returnFuel', 'L/km', 3],
      ['oilEnergyPrice', 'fuelPrice', '¤/L', 3],
      ['oilVehiclePrice', 'fuelTruckPrice', '¤'],
      ['oilCarbonEmissionCoefficient', 'fuelCarbon', 't/L', 5],
    ],
  ],
  [
    'electricTruck',
    [
      ['electricOutEnergyConsumption', 'goEnergy', 'kWh/km', 3],
      ['electricBackEnergyConsumption', 'returnEnergy', 'kWh/km', 3],
      ['electricEnergyPrice', 'electricityPricePerUnit', '¤/kWh', 3],
      ['electricVehiclePrice', 'electricTruckPrice', '¤'],
      ['electricCarbonEmissionCoefficient', 'electricCarbon', 't/kWh', 5],
    ],
  ],
]

const defaults: Partial<TcoForm> = {
  oilCarbonEmissionCoefficient: 0.00268,
  electricCarbonEmissionCoefficient: 0.00025,
  vehicleNum: 1,
  yearWorkDays: 330,
}

export const formOf = (known: Partial<TcoForm> = {}): TcoForm => ({
  ...(Object.fromEntries(
    positiveTcoFields.map(field => [field, known[field] || (defaults[field] ?? null)]),
  ) as Record<TcoField, number | null>),
  carbonIntegralBenefit: known.carbonIntegralBenefit ?? 80,
  ...currencyOf(known),
  differenceBackPeriod: known.differenceBackPeriod,
  carbonBenefit: known.carbonBenefit,
})

export function tcoErrors(form: TcoForm) {
  const errors: Partial<Record<keyof TcoForm, string>> = {}
  for (const field of positiveTcoFields) if (form[field]! <= 0) errors[field] = say('numberGreaterThan0')
  for (const [field, label] of sections.flatMap(([, rows]) => rows))
    if (form[field] === null) errors[field] = missing(label)
  if (!form.currenciesName) errors.currenciesName = missing('currency')
  return errors
}

/** The request for a form without errors. Both trucks have the same mileage. */
export function requestOf(pair: Pair, form: TcoForm): TcoParams {
  const given = form as TcoForm & Record<TcoField, number>
  return {
    ...pair,
    ...given,
    oilOutMileage: given.electricOutMileage,
    oilBackMileage: given.electricBackMileage,
    vehicleNum: Math.trunc(given.vehicleNum),
    yearWorkDays: Math.trunc(given.yearWorkDays),
  }
}
