import { round } from 'es-toolkit'
import {
  investmentPaybackResultGet,
  investmentPaybackTaxRateGet,
  paybackFieldNames,
  paybackFields,
  predictionQuery,
  tcoQuery,
  type Currency,
  type Pair,
  type PaybackField,
  type PaybackParams,
  type PaybackResult,
} from '@/api/marketing/energyCalculation'
import { unlessRefused } from '@/api/operation'
import { say, type EnergyText } from '@/areas/marketing/crm/visit/energyCalculation/common'
import { currencyOf } from '@/areas/marketing/crm/visit/energyCalculation/component/currency'

const numericFields = [...paybackFieldNames, 'lineSingleSideMileage'] as const
export type PaybackForm = Record<(typeof numericFields)[number], number | null> & Currency

/** A result with what it was calculated from. */
export type Payback = PaybackParams & PaybackResult

const fieldsFrom = (first: PaybackField, last: PaybackField) =>
  paybackFieldNames.slice(paybackFieldNames.indexOf(first), paybackFieldNames.indexOf(last) + 1)

export const groups: { title: EnergyText; fields: PaybackField[]; tellsCompletion?: true }[] = [
  { title: 'electricTruck', fields: fieldsFrom('vehicleNum', 'repaymentPeriod') },
  { title: 'trailers', fields: fieldsFrom('hangCarPrice', 'hangCarRepaymentPeriod') },
  { title: 'chargingStation', fields: fieldsFrom('chargePileBuildNum', 'servicePrice') },
  { title: 'transportRoute', fields: fieldsFrom('lineTotalMileage', 'energyConsumption') },
  {
    title: 'operatingCosts',
    fields: fieldsFrom('tirpDriverSalary', 'vehicleOtherFee'),
    tellsCompletion: true,
  },
  {
    title: 'taxRates',
    fields: fieldsFrom('vehiclePurchaseTax', 'monthCostComprehensiveTax'),
    tellsCompletion: true,
  },
]

export const wholeFields: PaybackField[] = [
  'vehicleNum',
  'repaymentPeriod',
  'hangCarRepaymentPeriod',
  'chargePileBuildNum',
  'monthWorkDays',
  'managementNum',
]

export function unitOf(field: PaybackField, money: string) {
  const monthly = `${money}/${say('month')}`
  const units: Partial<Record<PaybackField, string>> = {
    vehiclePrice: money,
    hangCarPrice: money,
    chargePileSingleBuildPrice: money,
    siteCost: money,
    repaymentPeriod: say('months'),
    hangCarRepaymentPeriod: say('months'),
    electricityPrice: `${money}/kWh`,
    servicePrice: `${money}/kWh`,
    lineTotalMileage: 'km',
    energyConsumption: 'kWh/km',
    averageTransportVolume: say('ton'),
    freightPrice: money,
    tirpDriverSalary: `${money}/${say('trip')}`,
    vehicleInsuranceYear: `${money}/${say('year').trim()}`,
    managementAvgSalary: monthly,
    vehicleRepairFee: monthly,
    vehicleTireChangeFee: monthly,
    vehicleRiskReserve: monthly,
    vehicleOtherFee: monthly,
    vehiclePurchaseTax: '%',
  }
  return paybackFields[field][1] === 'percent' ? '%' : units[field]
}

/** A number of the server, which can come as text. */
function readNumber(value: unknown) {
  const number = typeof value === 'string' ? parseFloat(value || '0') : value
  return Number.isFinite(number) ? (number as number) : null
}

export const formOf = (known: Partial<Record<keyof PaybackForm, unknown> & Currency> = {}) =>
  ({
    ...Object.fromEntries(numericFields.map(field => [field, readNumber(known[field])])),
    siteCost: readNumber(known.siteCost) ?? 0,
    ...currencyOf(known),
  }) as PaybackForm

/**
 * The values to begin with: those of the last calculation, or else the typed ones and those of the other calculations. A
 * calculation that is older than its route gets the route's values. Refused queries are ignored.
 */
export async function getInvestmentPaybackData(pair: Pair, typed: Partial<PaybackForm>) {
  const first = async <Row>(list: Promise<Row[] | undefined>) => (await unlessRefused(list))?.[0]
  const [saved, taxRates, tco, prediction] = await Promise.all([
    first(investmentPaybackResultGet(pair)),
    unlessRefused(investmentPaybackTaxRateGet({ code: 'taxRate' })),
    first(tcoQuery(pair)),
    first(predictionQuery(pair)),
  ])
  const currency = currencyOf(tco)
  // A price in another currency than the typed ones is left out.
  const isInOtherCurrency = (typed.currenciesName ?? currency.currenciesName) !== currency.currenciesName
  const known = saved ?? {
    ...taxRates,
    ...currency,
    tirpNum: tco?.tirpNum,
    vehiclePrice: isInOtherCurrency ? null : tco?.electricVehiclePrice,
    ...typed,
  }
  return formOf({
    ...known,
    energyConsumption: saved?.energyConsumption || round(prediction?.compEnergyConsumption ?? 0, 2) || null,
    lineTotalMileage: saved?.lineTotalMileage || prediction?.totalMileage,
  })
}
