import { loadedOnce } from './loadedOnce'
import { regionsWithin } from './regions'

/** A country, or a state or province in one. */
export interface WorldRegion {
  /** A country's three letters, or a state's own code within its country. */
  latinCode: string
  name: string
}

export interface Country extends WorldRegion {
  /** Its telephone calling code. */
  nationCode: string
  /** Its states or provinces; many small countries have none. */
  children: WorldRegion[]
}

type Row = [latinCode: string, name: string, nationCode: string, states: [latinCode: string, name: string][]]

/** The country table. It is large, so it comes when a page first needs it. */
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
