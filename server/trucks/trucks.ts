import { range } from 'es-toolkit'
import { asCode } from '@/utils/asCode'
import { inDays } from '@server/core/clock'
import { collection } from '@server/core/database'
import { Registry } from '@server/core/registry'
import { truckModels } from '@server/marketing/dictionaries'

/** A truck in the one register. Orders, contracts, checks and fleets store its VIN, and find the rest here. */
export interface Truck {
  vin: string
  deviceCode: string
  modelCode: string
  modelName: string
  vehicleType: string
  fuelType: string
  producedOn: string
  stage: 'plant' | 'stock' | 'abroad' | 'delivered'
  /** In kilometres. */
  mileage: number
  /** These fields are filled at the delivery. The customer is one of the sales book. */
  deliveredOn?: string
  plate?: string
  customerId?: number
  ownerName?: string
}

/** The VIN of the demo truck with this number, which has up to six digits. */
export const demoVin = (number: number) => `LKVTR6E40T1${String(number).padStart(6, '0')}`

const daysAgo = (days: number) => inDays(-days)

/** A demo truck, which is a new one at the plant except for `fields`. */
export function demoTruck(number: number, fields: Partial<Truck> = {}): Truck {
  const { modelName, modelCode } =
    truckModels.find(one => one.modelCode === fields.modelCode) ?? truckModels[number % truckModels.length]
  return {
    vin: demoVin(number),
    deviceCode: `KT${26_000_000 + number}`,
    modelCode,
    modelName,
    vehicleType: modelName.match(/..车/)![0],
    fuelType: modelName.includes('氢') ? '氢燃料' : '电动',
    producedOn: daysAgo(3 + (number % 20)),
    stage: 'plant',
    mileage: 8 + (number % 30),
    ...fields,
  }
}

const batches = new Registry<string, () => Truck[]>('batch of demo trucks')

/** Adds a subject's own trucks: `demoTrucks('gate', () => range(2700, 2720).map(number => demoTruck(number)))`. */
export const demoTrucks = batches.add.bind(batches)

export const trucks = collection<Truck>('trucks', () => {
  const byVin = new Registry<string, Truck>('demo truck') // so two batches can't have the same truck
  return [...batches.values()]
    .flatMap(batch => batch())
    .sort((a, b) => a.vin.localeCompare(b.vin))
    .map(truck => byVin.add(truck.vin, truck))
})

/** The truck with this VIN, whatever its case and blanks. */
export function truckWithVin(vin: string | undefined) {
  return vin ? trucks.where('vin', asCode(vin)).at(0) : undefined
}

/** The VINs that a typed text may stand for: a whole one, or its last eight or more characters. */
export function vinsMeant(typed: string, vins: string[]) {
  const text = asCode(typed)
  if (vins.includes(text)) return [text] // a longer code may end in the same text
  return text.length < 8 ? [] : [...new Set(vins)].filter(vin => vin.toUpperCase().endsWith(text))
}

/** The truck that a typed text stands for, if there is only one. */
export function truckMeant(typed: string) {
  const [vin, another] = vinsMeant(
    typed,
    trucks.all().map(truck => truck.vin),
  )
  return another ? undefined : truckWithVin(vin)
}

/** A truck's present plate, or "" if it has none yet. */
export const plateOf = (vin: string) => truckWithVin(vin)?.plate ?? ''

// The lowest numbers, from 1 on, belong to delivered trucks, which come from the contracts.
demoTrucks('plant', () => range(100, 120).map(number => demoTruck(number)))
demoTrucks('stock', () =>
  range(200, 220).map(number => demoTruck(number, { stage: 'stock', producedOn: daysAgo(number - 140) })),
)
demoTrucks('abroad', () =>
  range(300, 320).map(number => demoTruck(number, { stage: 'abroad', producedOn: daysAgo(number - 210) })),
)
