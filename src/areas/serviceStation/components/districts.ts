import type { Region } from '@/utils/regions'

/** The fields of a station's address for the chosen regions. */
export const regionFields = ([province, city, district]: (Region | undefined)[]) => ({
  province: province?.code ?? '',
  provinceName: province?.name ?? '',
  city: city?.code ?? '',
  cityName: city?.name ?? '',
  district: district?.code ?? '',
  districtName: district?.name ?? '',
})
