import type { Region } from '@/utils/regions'

/** What a station's addresses keep of the regions that were chosen. */
export const regionFields = ([province, city, district]: (Region | undefined)[]) => ({
  province: province?.code ?? '',
  provinceName: province?.name ?? '',
  city: city?.code ?? '',
  cityName: city?.name ?? '',
  district: district?.code ?? '',
  districtName: district?.name ?? '',
})
