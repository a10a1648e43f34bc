import { groupBy } from 'es-toolkit'
import { loadedOnce } from './loadedOnce'

/** A province (2 digits), a city (4 digits) or a district (6 digits) with what lies in it. */
export interface Region {
  code: string
  name: string
  childs?: Region[]
}

/** The districts of a municipality have no city between them and the province. */
const noCity = '市辖区'
/** The level that stands in place of a city above counties of the province itself. The package shortens its name. */
const officialNames: Record<string, string> = { 省直辖县: '省直辖县级行政区划' }

/** The region table. It is large, so it comes when a page first needs it. */
export const loadRegions = loadedOnce(async (): Promise<Region[]> => {
  const { areaList } = await import('@vant/area-data')
  const entries = (list: Record<string, string>, digits: number) =>
    Object.entries(list).map(([code, name]): Region => ({ code: code.slice(0, digits), name }))
  const byParent = (regions: Region[]) => groupBy(regions, ({ code }) => code.slice(0, -2))
  const cities = byParent(entries(areaList.city_list, 4))
  const districts = byParent(entries(areaList.county_list, 6))
  return entries(areaList.province_list, 2).map(province => ({
    ...province,
    childs: (cities[province.code] ?? []).map(city => ({
      code: city.code,
      name: city.name === province.name ? noCity : (officialNames[city.name] ?? city.name),
      childs: districts[city.code] ?? [],
    })),
  }))
})

/** What lies in a region; without one, the provinces. A region with nothing in it stands for that, too. */
export async function regionsWithin(parent?: Region) {
  if (!parent) return loadRegions()
  return parent.childs?.length ? parent.childs : [parent]
}

/** A province, a city and a district in it: codes and names, "" where there is none. */
export interface Place {
  province: string
  provinceName: string
  city: string
  cityName: string
  area: string
  areaName: string
  /** The names, joined by blanks. */
  cityValue: string
}

export const emptyRegion = { province: '', provinceName: '', city: '', cityName: '', area: '', areaName: '' }
export const regionFields = Object.keys(emptyRegion) as (keyof typeof emptyRegion)[]
/** A region and the street in it. */
export const addressFields = [...regionFields, 'address'] as const

export const joinNames = (names: (string | undefined)[]) => names.filter(Boolean).join(' ')

/** The place that a province, a city and a district make. */
export function placeOf([province, city, area]: Region[]): Place {
  const provinceName = province.name
  const cityName = city.name
  const areaName = area.name
  return {
    province: province.code,
    provinceName,
    city: city.code,
    cityName,
    area: area.code,
    areaName,
    cityValue: joinNames([provinceName, cityName, areaName]),
  }
}

/** The names to codes that a record keeps, if the table has all three. Some records keep them as numbers. */
export async function displayLocation(codes: Record<'province' | 'city' | 'area', string | number>) {
  const within = (regions: Region[] | undefined, code: string | number) =>
    regions?.find(region => region.code === String(code))
  const province = within(await loadRegions(), codes.province)
  const city = within(province?.childs, codes.city)
  const area = within(city?.childs, codes.area)
  return province && city && area && placeOf([province, city, area])
}

const municipalities = ['北京市', '天津市', '上海市', '重庆市']
const named = (regions: Region[] | undefined, name: string) => regions?.find(region => region.name === name)

/** The table's entry between a province and a district that belongs to no city. */
function levelWithoutCity(province: Region | undefined, provinceName: string, areaName: string) {
  const holder = province?.childs?.find(city => named(city.childs, areaName))
  if (holder) return holder.name
  if (municipalities.includes(provinceName)) return noCity
  return provinceName === '新疆维吾尔自治区' ? '自治区直辖县级行政区划' : '省直辖县级行政区划'
}

/**
 * The place to names that a map service gives. A district that the table lacks becomes the first of its city;
 * `isExact` is false then.
 */
export async function placeWithNames(provinceName: string, city: string, district: string) {
  const province = named(await loadRegions(), provinceName)
  const hasCity = city && !municipalities.includes(provinceName)
  const cityName = hasCity ? city : levelWithoutCity(province, provinceName, district)
  const cityEntry = named(province?.childs, cityName)
  const exact = named(cityEntry?.childs, district)
  const area = exact ?? cityEntry?.childs?.[0]
  const place = placeOf([
    province ?? { code: '', name: provinceName },
    cityEntry ?? { code: '', name: cityName },
    area ?? { code: '', name: district },
  ])
  return { place, isExact: Boolean(exact) }
}
