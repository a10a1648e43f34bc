import { customerCates, customerStatuses, type CustomerListItem } from '@/api/customerBook'
import type { Fact } from '@/features/customerBook/market'

// Lines that the markets use on their customer cards.

export const natureAndRegion = (customer: CustomerListItem): Fact[] => [
  ['', String(customer.customerCate) === customerCates.person ? '' : customer.orgNatureName],
  region(customer),
]

export const region = ({ provinceName = '', cityName = '' }: CustomerListItem): Fact => [
  '',
  provinceName + cityName,
]

export const district = ({ provinceName, cityName, areaName }: CustomerListItem): Fact => [
  '',
  [provinceName, cityName, areaName].join(''),
]

export const sourceAndOwner = ({ sourceName, chargePerson }: CustomerListItem): Fact[] => [
  ['来源：', sourceName || '暂无'],
  ['责任人：', chargePerson],
]

export const sceneLine = ({ customerCate, sceneCustomerName }: CustomerListItem): Fact[] =>
  [customerCates.fleet, customerCates.person].includes(String(customerCate))
    ? [['所属场景公司：', sceneCustomerName]]
    : []

export const assistants = (customer: CustomerListItem): Fact[] => [['协作人：', customer.assistants]]

export const poolLines = (customer: CustomerListItem): Fact[][] => [
  [
    ['分公司：', customer.subCompanyName],
    ['省区：', customer.provinceAreaName],
  ],
  [
    [
      customer.customerStatus === customerStatuses.unowned ? '历史责任人：' : '责任人：',
      customer.chargePerson || '暂无',
    ],
    ['协助人：', customer.assistants],
  ],
]
