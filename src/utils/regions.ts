import { memoize } from 'es-toolkit'

/** A province (2 digits), a city (4 digits) or a district (6 digits) with what lies in it. */
export interface Region {
  code: string
  name: string
  childs?: Region[]
}

/** The districts of a municipality have no city between them and the province. */
const noCity = '市辖区'

/** The region table. It is large, so it comes when a page first needs it. */
export const loadRegions = memoize(async (): Promise<Region[]> => {
  const { areaList } = await import('@vant/area-data')
  const entries = (list: Record<string, string>, digits: number, within = '') =>
    Object.entries(list)
      .map(([code, name]): Region => ({ code: code.slice(0, digits), name }))
      .filter(({ code }) => code.startsWith(within))
  return entries(areaList.province_list, 2).map(province => ({
    ...province,
    childs: entries(areaList.city_list, 4, province.code).map(city => ({
      code: city.code,
      name: city.name === province.name ? noCity : city.name,
      childs: entries(areaList.county_list, 6, city.code),
    })),
  }))
})
