import { escapeRegExp } from 'es-toolkit'
import type { Regeocode } from '@/api/mapService'
import type { Point } from '@/device/location'
import { abroad, getLocation } from './gcustomerLocation'
import type { LocationRecord, PlaceSource } from './location'
import { text } from './regeo'
import { loadCountries, type Country, type WorldRegion } from '@/utils/countries'
import { emptyRegion, joinNames } from '@/utils/regions'

/** The address of a visit, anywhere in the world. */
export interface WorldAddress {
  /** The country. */
  province?: string
  provinceName?: string
  /** The state or province. */
  city?: string
  cityName?: string
  /** The city. Only Chinese cities have a code. */
  area?: string
  areaName?: string
  /** The street and house. */
  address?: string
  fullAddress?: string
  positioningAddress?: string
  longitude?: number | ''
  latitude?: number | ''
}

const entryCalled = <Entry extends WorldRegion>(entries: Entry[] | undefined, name: string) =>
  entries?.find(entry => entry.name === name)

/**
 * Returns the address of a place in China. That has one more level than these fields, so the district is part of `address`.
 */
export function chineseAddress(place: LocationRecord): WorldAddress {
  const full = `${place.provinceName}${place.cityName}${place.areaName} ${place.address}`
  return {
    longitude: place.longitude,
    latitude: place.latitude,
    province: 'CHN',
    provinceName: place.country,
    city: place.province,
    cityName: place.provinceName,
    area: place.city,
    areaName: place.cityName,
    address: place.areaName + place.address,
    fullAddress: full,
    positioningAddress: full,
  }
}

/** Returns the address of a place outside China. A country that the table lacks has the code "-". */
export function foreignAddress(place: Regeocode & Point, countries: Country[]): WorldAddress {
  const { country, province, city } = place.addressComponent
  const [provinceName, cityName, areaName] = [country, province, city].map(text)
  const known = entryCalled(countries, provinceName)
  const full = text(place.formatted_address)
  return {
    longitude: place.longitude,
    latitude: place.latitude,
    province: known?.latinCode ?? '-',
    provinceName,
    city: entryCalled(known?.children, cityName)?.latinCode ?? '',
    cityName,
    area: '',
    areaName,
    address: withoutNames(full, [provinceName, cityName, areaName]),
    fullAddress: full,
    positioningAddress: full,
  }
}

/** Finds the phone's position anywhere in the world, in the fields of `WorldAddress`. */
export const locateAnywhere: PlaceSource = async onPosition => {
  const found = await getLocation(onPosition)
  if (found.code === 400) return found
  const place =
    found.code === abroad ? foreignAddress(found.data, await loadCountries()) : chineseAddress(found.data)
  return {
    code: 200,
    data: {
      ...emptyRegion,
      country: '',
      cityValue: joinNames([place.provinceName, place.cityName, place.areaName]),
      address: '',
      longitude: '',
      latitude: '',
      ...place,
    },
  }
}

const gap = String.raw`[\s,，]*`

/** Removes the names from an address, the longest first, since a state's name often contains its city's. */
export function withoutNames(address: string, names: string[]) {
  const rest = names
    .filter(Boolean)
    .toSorted((one, other) => other.length - one.length)
    .reduce((left, name) => left.replace(new RegExp(gap + escapeRegExp(name) + gap), ' '), address)
  return rest.replace(new RegExp(`^${gap}|${gap}$`, 'g'), '')
}

/** Returns the fields of an address in which only the country is known. */
export const addressInCountry = ({ latinCode, name }: WorldRegion): WorldAddress => ({
  province: latinCode,
  provinceName: name,
  ...addressInState({ latinCode: '', name: '' }),
})

/** Returns the fields below the country, of which only the state or province is known. */
export const addressInState = ({ latinCode, name }: WorldRegion): WorldAddress => ({
  city: latinCode,
  cityName: name,
  area: '',
  areaName: '',
  address: '',
})
