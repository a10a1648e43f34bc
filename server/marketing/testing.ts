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
