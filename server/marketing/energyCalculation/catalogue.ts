/*
 * Holds the countries and trucks that the energy calculations offer, and serves both as lists. A
 * truck is kept as plain numbers for calculating, and typeRecordOf turns these into texts with
 * units for display. The list of trucks and truckOf share the rule in isOffered, so a truck hidden
 * for a country is also refused there when the country is given.
 */
import { salesForce } from '@/api/audience'
import { allTruckType, getCountryList, type TruckTypeRecord } from '@/api/marketing/energyCalculation'
import { refuseUnless } from '@server/core/refusal'
import { serve, type Call } from '@server/core/serve'

/** Conditions store the country's name, so it is the same in every language. */
export const countries = [
  ['China', 'CN', '¥', 'CNY'],
  ['Indonesia', 'ID', 'Rp', 'IDR'],
  ['Thailand', 'TH', '฿', 'THB'],
  ['Brazil', 'BR', 'R$', 'BRL'],
  ['France', 'FR', '€', 'EUR'],
  ['Germany', 'DE', '€', 'EUR'],
  ['United States', 'US', '$', 'USD'],
].map(([name, code, symbol, currenciesName]) => ({ name, code, symbol, currenciesName }))

/**
 * Finds the code by the stored name: France leads to fileHost/flags/FR.
 */
export const flagOf = (country: string | null, { address }: Call) =>
  address(`fileHost/flags/${countries.find(({ name }) => name === country)?.code}`)

/** The weight in tonnes, the battery in kWh. */
const trucks = [
  {
    modelId: 'E350',
    series: 'Korvel E',
    drive: '6×4',
    tonnes: 10.2,
    battery: 350,
    power: 360,
    topType: 1,
    swaps: false,
  },
  {
    modelId: 'E440',
    series: 'Korvel E',
    drive: '6×4',
    tonnes: 10.9,
    battery: 440,
    power: 410,
    topType: 2,
    swaps: true,
  },
  {
    modelId: 'E600',
    series: 'Korvel E',
    drive: '6×4',
    tonnes: 11.8,
    battery: 600,
    power: 480,
    topType: 2,
    swaps: false,
  },
  {
    modelId: 'D420',
    series: 'Korvel D',
    drive: '8×4',
    tonnes: 16.5,
    battery: 420,
    power: 400,
    topType: 3,
    swaps: true,
    onlyIn: 'China',
  },
].map(truck => ({ ...truck, name: `${truck.modelId} ${truck.drive}` }))
/**
 * Taken from the list itself, so a new property of a truck reaches the type by itself. `onlyIn` is
 * optional, as not every truck has it.
 */
export type Truck = (typeof trucks)[number]

/**
 * A truck without `onlyIn` is offered everywhere, and without a country nothing is held back. D420
 * passes for China and fails for France.
 */
const isOffered = ({ onlyIn }: Truck, country?: string | null) => !country || !onlyIn || onlyIn === country

/**
 * Refuses an unknown model before looking at the country. A caller that leaves the country out
 * skips the second check.
 */
export function truckOf(modelId: string, country?: string | null) {
  const truck = trucks.find(one => one.modelId === modelId)
  refuseUnless(truck, '请选择车型')
  refuseUnless(isOffered(truck, country), '工况所在国家没有该车型，请重新选择')
  return truck
}

function typeRecordOf(truck: Truck, inChinese: boolean): TruckTypeRecord {
  const { modelId, name, series, topType, drive, tonnes, battery, power, swaps } = truck
  const say = (chinese: string, english: string) => (inChinese ? chinese : english)
  // The axle drive decides the body, so a new 8×4 truck gets the tipper's measurements and weights
  // without further entries.
  const isTipper = drive === '8×4'
  // Numbers are rounded for display: 350 kWh gives 350 / 6 = 58.3, shown as 58 min, and 10.2
  // tonnes are shown as 10200 kg.
  return {
    modelId,
    name,
    series,
    topType,
    code: `KV-${modelId}-BEV`,
    specifications: drive,
    axleDistance: isTipper ? '1950+3200+1400 mm' : '3800+1400 mm',
    size: isTipper ? '9600×2550×3500 mm' : '7420×2550×3700 mm',
    totalWeight: isTipper ? '31000 kg' : '25000 kg',
    weight: `${Math.round(tonnes * 1000)} kg`,
    maxSpeed: '89 km/h',
    groundClearance: '300 mm',
    batteryCapacity: `${battery} kWh`,
    motor: `${power} kW / 2800 N·m`,
    energySupply: swaps ? say('充电 / 换电', 'Charging / swapping') : say('充电', 'Charging'),
    gearbox: say('4挡 AMT', '4-speed AMT'),
    chargeTime: `${Math.round(battery / 6)} min`,
    frame: '300×80×8 mm',
    axleRatio: '5.26',
    sprocket: isTipper ? '11/11/12' : '3/4',
    takeUp: isTipper ? say('有', 'Yes') : say('选装', 'Optional'),
    body: say('四点气囊悬浮驾驶室', 'Air-suspended cab'),
  }
}

// Any language other than zh-CN gets the English texts; a request without one gets Chinese.
serve(allTruckType, salesForce, ({ country, language = 'zh-CN' }) =>
  trucks.filter(truck => isOffered(truck, country)).map(truck => typeRecordOf(truck, language === 'zh-CN')),
)

// The country code isn't sent as a field of its own but goes into the flag's address, which is
// built for each call.
serve(getCountryList, salesForce, (_, call) =>
  countries.map(({ name, symbol, currenciesName }) => ({
    name,
    symbol,
    currenciesName,
    flag: flagOf(name, call),
  })),
)
