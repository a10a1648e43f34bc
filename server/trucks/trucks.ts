import { range } from 'es-toolkit'
import { asCode } from '@/utils/asCode'
import { inDays } from '@server/core/clock'
import { collection } from '@server/core/database'
import { Registry } from '@server/core/registry'
import { truckModels } from '@server/marketing/dictionaries'

/** The one register of trucks. Orders, contracts, checks and fleets keep a truck's VIN, and ask here for the rest. */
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
  /** These come with the delivery. The customer is one of the sales book. */
  deliveredOn?: string
  plate?: string
  customerId?: number
  ownerName?: string
}

/** The VIN of the demo truck with this number, which has up to six digits. */
export const demoVin = (number: number) => `LKVTR6E40T1${String(number).padStart(6, '0')}`

const daysAgo = (days: number) => inDays(-days)

/** A new truck at the plant, but for what `fields` say. */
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
  const byVin = new Registry<string, Truck>('demo truck')
  return [...batches.values()]
    .flatMap(batch => batch())
    .sort((a, b) => a.vin.localeCompare(b.vin))
    .map(truck => byVin.add(truck.vin, truck))
})

/** People type and scan VINs, so case and blanks don't count. */
export function truckWithVin(vin: string | undefined) {
  return vin ? trucks.where('vin', asCode(vin)).at(0) : undefined
}

/** The VINs that a typed text may mean: a whole one, or its last eight or more characters. */
export function vinsMeant(typed: string, vins: string[]) {
  const text = asCode(typed)
  if (vins.includes(text)) return [text] // though a longer scanned code may end in it
  return text.length < 8 ? [] : [...new Set(vins)].filter(vin => vin.toUpperCase().endsWith(text))
}

/** The truck, if the typed text can mean no other. */
export function truckMeant(typed: string) {
  const [vin, another] = vinsMeant(
    typed,
    trucks.all().map(truck => truck.vin),
  )
  return another ? undefined : truckWithVin(vin)
}

/** As it is registered now: a new truck has none yet. */
export const plateOf = (vin: string) => truckWithVin(vin)?.plate ?? ''

// The delivered trucks, from number 1 on, come from the contracts.
demoTrucks('plant', () => range(100, 120).map(number => demoTruck(number)))
demoTrucks('stock', () =>
  range(200, 220).map(number => demoTruck(number, { stage: 'stock', producedOn: daysAgo(number - 140) })),
)
demoTrucks('abroad', () =>
  range(300, 320).map(number => demoTruck(number, { stage: 'abroad', producedOn: daysAgo(number - 210) })),
)
