import type { RegeoAnswer } from '@/api/mapService'
import { post } from '@/api/operation'

/** `location` is the longitude and the latitude in WGS-84, joined by a comma. */
export const getPositionRegeo = post<
  { key: string; language: 'zh_cn'; location: string },
  RegeoAnswer | string
>('api/gcustomer/app/v1/getPositionRegeo')
