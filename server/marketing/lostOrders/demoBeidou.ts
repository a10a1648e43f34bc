import { range, uniqBy } from 'es-toolkit'
import { beidouStatuses } from '@/api/marketing/lostOrders'
import type { Customer } from '@server/marketing/customerBook/market'
import { demoDay } from '@server/marketing/demoWork'
import { salesMarket } from '@server/marketing/salesCustomers'
import type { BeidouRecord } from './kinds'

const makers = '北岭 远驰 北岭 恒重 东岳 北岭 远驰 徐川 恒重 泰田 远驰'.split(' ')
const vehicleTypes = '牵引车 牵引车 自卸车 牵引车 搅拌车 载货车 牵引车 自卸车 专用车'.split(' ')
const fuelTypes = '电动 电动 电动 氢燃料 电动 混合动力 柴油'.split(' ')
const buyers = ['盛达物流有限公司', '恒通建材集团有限公司', '联运供应链有限公司', '城建运输集团']

const pick = <T>(list: T[], nth: number) => list[nth % list.length]

/**
 * Trucks that a company in the customer's city has bought. Some have joined the network today, so that the market has a
 * figure on 1 January, too.
 */
export const demoBeidouRecord = (nth: number, { provinceName, city, cityName }: Customer): BeidouRecord => ({
  beidouId: `BD${730_001 + nth}`,
  company: cityName!.slice(0, -1) + pick(buyers, Math.floor(nth / 5)),
  province: provinceName!,
  city: cityName!,
  cityCode: String(city),
  enterDate: demoDay(nth % 365),
  enterprise: pick(makers, nth),
  total: 1 + (nth % 3),
  vehicleModel: `ZQ${4250 + (nth % 9) * 10}`,
  vehicleType: pick(vehicleTypes, nth),
  fuelType: pick(fuelTypes, nth),
  status: beidouStatuses.open,
})

/** The records of a year, one a day and more of late, in the cities that have customers. */
export function yearOfBeidouRecords() {
  const places = uniqBy(
    salesMarket.customers.all(one => Boolean(one.cityName)),
    one => one.city,
  )
  return [...range(4, 400), ...range(730, 745), ...range(1095, 1105)].map(nth =>
    demoBeidouRecord(nth, pick(places, nth * 7 + Math.floor(nth / 11))),
  )
}
