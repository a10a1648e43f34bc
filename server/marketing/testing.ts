import { emptyAddress } from '@/features/visits/visitRecord'
import { demoPhoto } from '@server/core/files'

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

/** Where a fleet's trucks stand at night, as its seller reports it. */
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
