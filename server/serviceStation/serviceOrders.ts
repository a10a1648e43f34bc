/*
 * Seeds six demo service orders and serves them as paged lists, to a station only its own and to
 * the factory all of them.
 */
import dayjs from 'dayjs'
import { factory, signedIn } from '@/api/audience'
import { orderListFactory, orderListShop, type ServiceOrder } from '@/api/serviceStation/serviceOrder'
import { now } from '@server/core/clock'
import { collection } from '@server/core/database'
import { pageOf } from '@server/core/lists'
import { serve } from '@server/core/serve'

const jobs = [
  ['恒达物流 张师傅', '岚A 5K712', '变速箱异响，到店检修'],
  ['顺通运输 刘经理', '岚A 90T36', '高速服务区外出救援，无法启动'],
  ['北岭车队 马队长', '岚B 3C518', '两万公里保养'],
  ['泰田物流 周师傅', '岚A 7F220', '更换前制动片'],
  ['远航冷链 孙经理', '岚C 1M609', '冷却系统渗漏'],
  ['临港集运 何师傅', '岚A 8Q473', '空气干燥器更换'],
]
/**
 * The orders are dealt out in turn: the first to 11, the second to 13, the third to 11 again.
 */
const stations = [11, 13]

export const serviceOrders = collection<Omit<ServiceOrder, 'id'> & { orgId: number }>('serviceOrders', () =>
  jobs.map(([contactMan, plate, techDesc], index) => {
    // Spaced seven hours apart, from 2 hours ago for the first to 37 for the last. The running
    // number keeps order numbers distinct within a day.
    const submitted = dayjs(now()).subtract(index * 7 + 2, 'hour')
    return {
      orgId: stations[index % stations.length],
      orderNo: `WO${submitted.format('YYYYMMDD')}${String(index + 1).padStart(3, '0')}`,
      contactMan,
      plate,
      techDesc,
      submitTime: submitted.format('YYYY-MM-DD HH:mm:ss'),
    }
  }),
)

serve(orderListShop, signedIn, (query, { org }) =>
  pageOf(
    serviceOrders.all(({ orgId }) => orgId === org.id),
    query,
  ),
)
serve(orderListFactory, factory, query => pageOf(serviceOrders.all(), query))
