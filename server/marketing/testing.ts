import { emptyAddress } from '@/features/visits/visitRecord'
import { cast } from '@server/core/cast'
import { demoPhoto } from '@server/core/files'
import type { Dice } from '@server/randomWork'
import type { person } from '@server/testing'
import { hangzhou } from './cast'
import { salesMarket } from './salesCustomers'

/** An application for the end of a visit that has timed out. */
export const replacementCard = (
  visitId: number,
  actTime: string,
  endAttachments = [{ url: demoPhoto('现场') }],
) => ({
  visitId,
  bukaType: '1',
  customerId: '',
  customerName: '',
  intervieweeId: '',
  intervieweeName: '',
  intervieweePhone: '',
  goalList: [],
  visitContent: '谈了明年的采购',
  visitContents: { items: [] },
  endAttachments,
  endAddress: { ...emptyAddress(), address: '门口', remark: '手机没电', actTime },
})

/** The place where a fleet's trucks stand at night, as its seller reports it. */
export const restingPlace = (customerId: number) => ({
  customerId,
  type: 2 as const,
  province: 33,
  provinceName: '浙江省',
  city: 3302,
  cityName: '宁波市',
  area: 330206,
  areaName: '北仑区',
  address: '明州路8号',
  fullAddress: '浙江省宁波市北仑区明州路8号',
  longitude: '121.8',
  latitude: '29.9',
  remark: '车队停车场',
  attachments: [{ url: 'files/yard.jpg', fileName: 'yard.jpg' }],
})

export const sellers = [
  cast.salesperson,
  cast.secondSalesperson,
  cast.thirdSalesperson,
  cast.jiangsuSalesperson,
]

/** One of a member's latest customers. */
export const ownCustomerOf = ({ oneOf }: Dice, { member }: ReturnType<typeof person>) =>
  oneOf(salesMarket.customers.where('accountId', member.id).slice(-8))

/** The place of all random work. */
export const place = {
  ...hangzhou,
  area: '330106',
  areaName: '西湖区',
  address: '西园路18号',
  fullAddress: '浙江省杭州市西湖区西园路18号',
  longitude: 120.08,
  latitude: 30.32,
  timezone: 'UTC+8',
}

export const photosOf = (name: string) => [{ url: demoPhoto(name), fileName: `${name}.svg` }]
