/*
 * Loads a boot order and its photos from the servers of its area, and turns the order into
 * labelled facts. Ids come as text, and both loaders return undefined without a request if the id
 * gives no number or 0.
 */
import { handoverServers, type BootOrderRecord, type HandoverArea } from '@/api/handovers'
import { t } from '@/locale'
import { exactNumber } from '@/utils/number'
import { albums } from './statuses'

/** Names a boot order, by which a station reports the first start of a truck. */
export interface BootOrderProps {
  area: HandoverArea
  id?: string
  organizationId?: string
}

export function loadOrder({ area, id, organizationId }: BootOrderProps) {
  if (!exactNumber(id)) return
  return handoverServers[area].getBootOrderDetail({
    id: exactNumber(id),
    organizationId: exactNumber(organizationId) || undefined,
  })
}

/** Loads the photos of a first start, which are the servers' `busiType` 14. */
export async function loadAlbums({ area, id }: BootOrderProps) {
  // The result follows `albums`: an album without a group from the servers has no photos, and
  // groups with other codes are left out.
  if (!exactNumber(id)) return
  const groups = await handoverServers[area].getBootOrderAttch({ id: exactNumber(id), busiType: 14 })
  const photosOf = (code: string) => groups?.find(one => one.attachCode === code)?.attachUrlList ?? []
  return albums.map(album => ({ ...album, photos: photosOf(album.attachCode).map(url => ({ url })) }))
}

/**
 * The labels are translated at the call, so another language needs a new call. They are also the
 * keys: two equal labels would leave one fact.
 */
export const baseFacts = (order: BootOrderRecord) => ({
  [t('bootOrder.detailOrderCode')]: order.code,
  [t('bootOrder.detailDeviceCode')]: order.vin,
  [t('bootOrder.detailOrderType')]: order.type,
  [t('bootOrder.detailRegion')]: order.regionName,
  [t('bootOrder.detailCountry')]: order.countryName,
  [t('bootOrder.indexService')]: order.franchiseeName,
  [t('bootOrder.indexCreateTime')]: order.createTime,
  [t('bootOrder.detailFinishTime')]: order.finishTime,
})
