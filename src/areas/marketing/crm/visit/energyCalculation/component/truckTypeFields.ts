/*
 * Lists a truck's properties as rows of key, label and value for display. `labels` decides which
 * properties appear and in which order, and the texts are looked up at each call, in the language
 * of that moment.
 */
import type { TruckTypeRecord } from '@/api/marketing/energyCalculation'
import { say, type EnergyText } from '@/areas/marketing/crm/visit/energyCalculation/common'

const labels = {
  code: 'vehicleModelCode',
  topType: 'topType',
  specifications: 'driverForm',
  axleDistance: 'wheelbase',
  size: 'dimensions',
  totalWeight: 'totalMass',
  weight: 'vehicleWeight',
  maxSpeed: 'maximumSpeed',
  groundClearance: 'groundClearance',
  batteryCapacity: 'batteryCapacity',
  motor: 'motorParameters',
  energySupply: 'energySupply',
  gearbox: 'transmission',
  chargeTime: 'chargingTime2',
  frame: 'frame',
  axleRatio: 'speedRatio',
  sprocket: 'leafSpring',
  takeUp: 'powerTakeoffDevice',
  body: 'vehicleBody',
} as const

const roofs: Record<string, EnergyText | undefined> = { 1: 'flattop', 2: 'highRoof', 3: 'halfHeightRoot' }

export function createTypeFields(truck?: TruckTypeRecord) {
  // A missing or unknown `topType` finds no roof, so its row gets undefined and not the raw code.
  const roof = roofs[truck?.topType ?? '']
  const values = { ...truck, topType: roof && say(roof) }
  return (Object.keys(labels) as (keyof typeof labels)[]).map(key => ({
    key,
    label: say(labels[key]),
    value: values[key],
  }))
}
