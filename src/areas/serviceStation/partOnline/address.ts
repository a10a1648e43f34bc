import type { ReceiverAddress } from '@/api/serviceStation/intention'
import { handOver } from '@/kit/page/handOver'

/** The address that was chosen in the list. `address` is missing where the list is empty. */
export const chosenAddress = handOver<{ address?: ReceiverAddress }>('receiverAddress')

/** The address that was saved on a page of its own. */
export const savedAddress = handOver<ReceiverAddress>('part-online-update-addr-list')

export const regionOf = ({ provinceName, cityName, districtName }: ReceiverAddress, between = ' ') =>
  [provinceName, cityName, districtName].join(between)

export const personOf = ({ contact, contactPhone }: ReceiverAddress) => [contact, contactPhone].join(' ')
export const placeOf = (address: ReceiverAddress) => [regionOf(address), address.address].join(' ')

export const clipboardText = (address: ReceiverAddress) =>
  [
    `收件人: ${address.contact}`,
    `手机号码: ${address.contactPhone}`,
    `所在地区: ${regionOf(address, '')}`,
    `详细地址: ${address.address}`,
  ].join('\n')
