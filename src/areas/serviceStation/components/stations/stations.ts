import type { DictItem } from '@/api/dictionary'
import { stored } from '@/device/storage'

const defaultOrganisation = 13
const orgId = stored<number>('orgId')

/** The organisation that searches send along. It doesn't filter the stations. */
export const organisationId = () => orgId.get() ?? defaultOrganisation
export const keepOrganisationId = () => orgId.set(organisationId())

/** The stars, out of five, for a score in percent. */
export const starsOf = (score = 0) => (score / 20).toFixed(1)

/** The names of the entries whose bits a code has. */
export const capabilitiesOf = (code: number, entries: readonly DictItem[]) =>
  entries.filter(({ dicCode }) => Number(dicCode) & code).map(({ dicValue }) => dicValue)

/** A central warehouse serves no trucks. */
export const takesTrucks = (franchiseeType?: string) => franchiseeType !== 'PARTS_CENTRAL_WAREHOUSE'

export const reviewsFailure = '获取服务站评价详情时出错'
