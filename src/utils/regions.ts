import { groupBy } from 'es-toolkit'
import { loadedOnce } from './loadedOnce'

/** A province (2 digits), a city (4 digits) or a district (6 digits), with its parts. */
export interface Region {
  code: string
  name: string
  childs?: Region[]
}

/** Replaces the city for districts that belong to a municipality directly. */
const noCity = '市辖区'
/** Replaces the city for counties that belong to a province directly. The package has a shorter name. */
const officialNames: Record<string, string> = { 省直辖县: '省直辖县级行政区划' }

/** The table of regions, loaded when first needed, since it is large. */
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

/** The regions within another, or the provinces. A region without parts is returned itself. */
export async function regionsWithin(parent?: Region) {
  if (!parent) return loadRegions()
  return parent.childs?.length ? parent.childs : [parent]
}

/** Codes and names of a province, a city and a district, "" where one is missing. */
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
/** The region and the street. */
export const addressFields = [...regionFields, 'address'] as const

export const joinNames = (names: (string | undefined)[]) => names.filter(Boolean).join(' ')

/** The place with this province, city and district. */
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

/** The place with these codes, or undefined if the table lacks one. Some records have them as numbers. */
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

/** The table's entry in place of a city, for districts that belong to none. */
function levelWithoutCity(province: Region | undefined, provinceName: string, areaName: string) {
  const holder = province?.childs?.find(city => named(city.childs, areaName))
  if (holder) return holder.name
  if (municipalities.includes(provinceName)) return noCity
  return provinceName === '新疆维吾尔自治区' ? '自治区直辖县级行政区划' : '省直辖县级行政区划'
}

/**
 * The place with these names from a map service. If the table lacks the district, it has the first one of the city, and
 * `isExact` is false.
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
