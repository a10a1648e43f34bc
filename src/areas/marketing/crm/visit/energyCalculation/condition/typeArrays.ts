import { say, type EnergyText } from '@/areas/marketing/crm/visit/energyCalculation/common'

const options =
  (...entries: [value: number, name: EnergyText][]) =>
  () =>
    entries.map(([value, name]) => ({ value, name: say(name) }))

export const roadNames = ['roadOne', 'roadTwo', 'roadThree', 'roadFour', 'roadFive', 'roadSix'] as const

export const createWindTypeArray = options([1, 'withTheWind'], [-1, 'againstTheWind'], [0, 'notCareWind'])
export const createRoadTypeArray = options(
  [0, 'roadCombination'],
  ...roadNames.map((name, index): [number, EnergyText] => [index + 1, `${name}Short`]),
)
export const createTrailerTypeArray = options([1, 'singleTrailer'], [2, 'doubleTrailer'])
export const createPathTypeArray = options([1, 'sameRoute'], [0, 'diffRoute'])

/** The words with which the texts of a trip's fields begin. */
export const tripWord = { out: 'go', back: 'return' } as const
