/*
 * Seeds 48 demo leads under the key 'regions', worked out from their index alone apart from the
 * clock and the order numbers. Sellers, statuses, channels and models cycle at different lengths,
 * so the leads vary without any randomness. Customers come from the seller's own demo customers,
 * which gives each lead a region that fits its seller.
 */
import dayjs from 'dayjs'
import { range } from 'es-toolkit'
import { clueStatuses, hasCustomer } from '@/api/marketing/regionalLeadPool'
import { cast } from '@server/core/cast'
import { now } from '@server/core/clock'
import { orderNumber } from '@server/core/orderNumbers'
import { demoCustomersOf } from '@server/marketing/demoWork'
import { truckModels } from '@server/marketing/dictionaries'
import { unitOf } from '@server/marketing/salesOrganisation'
import { called, leadSeeds } from './leads'

leadSeeds.add('regions', () => {
  const sellers = [
    cast.salesperson,
    cast.secondSalesperson,
    cast.salesperson,
    cast.jiangsuSalesperson,
    cast.salesperson,
    cast.northSalesperson,
    cast.provinceManager,
  ]
  const names = '韩志刚 吕红梅 任大伟 邵长青 孔令军 毛建华 贺春生 尹晓东 万国平 段永胜 雷海波 侯俊'.split(' ')
  const daysAgo = (days: number) => dayjs(now()).subtract(days, 'day').format('YYYY-MM-DD 09:30:00')
  const { waiting, followed, converted, closed, dealt } = clueStatuses
  return range(48).map(index => {
    const { memberId, name: operatorName } = sellers[index % sellers.length]
    const status = [waiting, waiting, converted, followed, waiting, followed, dealt, closed][index % 8]
    // The list must not be empty, or the remainder below is NaN and there is no customer to read a
    // city from.
    const customers = demoCustomersOf({ memberId })
    const customer = customers[Math.floor(index / 4) % customers.length]
    const createTime = daysAgo(2 + index)
    const contactTime = status !== waiting ? daysAgo(1 + (index >> 1)) : undefined
    // Each round of twelve shifts the given names by one more: index 0 is 韩志刚, index 12 takes 韩
    // with the given name from place 13 % 12 = 1 and becomes 韩红梅. That keeps all 48 names
    // different.
    return {
      number: orderNumber('XS', createTime),
      name: names[index % 12][0] + names[(index + Math.floor(index / 12)) % 12].slice(1),
      phone: String(13_625_000_000 + index * 7_919),
      regionCode: String(customer.city),
      unitId: unitOf(memberId)!.id,
      memberId: index % 16 === 4 ? undefined : memberId,
      status,
      createTime,
      contactTime,
      channelName: ['400热线', '官网留资', '线下活动', '老客户转介绍', '新媒体'][index % 5],
      modelName: truckModels[index % truckModels.length].modelName,
      customerId: hasCustomer(status) ? customer.id : undefined,
      haveOrderNum: status === clueStatuses.dealt ? 2 + (index % 5) : undefined,
      history: [
        ...(contactTime ? [{ time: contactTime, content: called, operatorName }] : []),
        { time: createTime, content: '创建线索' },
      ],
    }
  })
})
