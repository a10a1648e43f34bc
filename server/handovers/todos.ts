import dayjs from 'dayjs'
import { acceptanceStatus, bootStatus } from '@/api/handovers'
import { factoryService } from '@/api/serviceStation/serviceOrder'
import { cast } from '@server/core/cast'
import { isOneOf } from '@server/core/standing'
import { todoSources } from '@server/office/todos'
import { acceptances } from './acceptance'
import { bootOrders, type Shipment } from './bootOrders'

type Order = Shipment & { id: number; code: string; status: number }
const { atFactory, savedAtFactory, atPartner, savedAtPartner } = acceptanceStatus

// A truck waits for the factory's service people to accept it, and then for its partner to accept and to start it.
todoSources.push(member => {
  const ours = (orders: Order[]) => orders.filter(order => order.organizationId === member.orgId)
  const waiting = (orders: Order[], statuses: number[], bizTypeDesc: string, page: string) =>
    orders
      .filter(order => statuses.includes(order.status))
      .map(({ id, code, vin, countryName, createTime }) => ({
        creatorId: cast.headquarters.memberId,
        bizNo: code,
        bizTypeDesc,
        title: `${countryName} ${vin}`,
        appUrl: `${page}?id=${id}`,
        submitted: createTime,
        due: dayjs(createTime).add(30, 'day'),
      }))
  const leaving = isOneOf(factoryService, member) ? acceptances.all() : []
  return [
    ...waiting(leaving, [atFactory, savedAtFactory], '出厂验收', '/svcdesk/acceptanceOrder/check'),
    ...waiting(
      ours(acceptances.all()),
      [atPartner, savedAtPartner],
      '收车验收',
      '/serviceStation/acceptanceOrder/check',
    ),
    ...waiting(
      ours(bootOrders.all()),
      [bootStatus.toStart, bootStatus.rejected],
      '交机单',
      '/serviceStation/bootOrder/edit',
    ),
  ]
})
