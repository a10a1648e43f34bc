import { handoverServers, type BootOrderRecord, type HandoverArea, type PhotoGroup } from '@/api/handovers'
import { t } from '@/locale'
import { albums } from './statuses'

export interface BootOrderProps {
  area: HandoverArea
  id?: string
  organizationId?: string
}

/** The order with its albums. When those fail, the `formerGroups` stand in; without them all fails. */
export async function loadBootOrder(
  { area, organizationId, ...props }: BootOrderProps,
  formerGroups?: PhotoGroup[],
) {
  const id = Number(props.id)
  if (!id) return
  const { getBootOrderDetail, getBootOrderAttch } = handoverServers[area]
  const photos = getBootOrderAttch({ id, busiType: 14 })
  const [order, groups] = await Promise.all([
    getBootOrderDetail({ id, organizationId: Number(organizationId) || undefined }),
    formerGroups ? photos.catch(() => formerGroups) : photos,
  ])
  const photosOf = (code: string) => groups?.find(one => one.attachCode === code)?.attachUrlList ?? []
  return {
    ...order,
    groups,
    albums: albums.map(album => ({ ...album, photos: photosOf(album.attachCode).map(url => ({ url })) })),
  }
}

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
