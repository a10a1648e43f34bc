import { loadedOnce } from './loadedOnce'
import { regionsWithin } from './regions'

/** A country, or a state or province. */
export interface WorldRegion {
  /** The three letters of a country, or a state's code within its country. */
  latinCode: string
  name: string
}

export interface Country extends WorldRegion {
  /** The country's calling code. */
  nationCode: string
  /** The states or provinces. Many small countries have none. */
  children: WorldRegion[]
}

type Row = [latinCode: string, name: string, nationCode: string, states: [latinCode: string, name: string][]]

/** The table of countries, loaded when first needed, since it is large. */
export const loadCountries = loadedOnce(async (): Promise<Country[]> => {
  const [{ default: rows }, provinces] = await Promise.all([import('./regionsAbroad.json'), regionsWithin()])
  const china: Country = {
    latinCode: 'CHN',
    name: '中国',
    nationCode: '86',
    children: provinces.map(({ code, name }) => ({ latinCode: code, name })),
  }
  const others = (rows as Row[]).map(([latinCode, name, nationCode, states]) => ({
    latinCode,
    name,
    nationCode,
    children: states.map(([code, state]) => ({ latinCode: code, name: state })),
  }))
  return [china, ...others]
})
