/*
 * Keeps the incentives paid to workers for service orders and lets it be recorded whether the
 * money has arrived. An incentive starts as paid, which also puts a to-do before its receiver, and
 * moves on to received or notReceived through the steps. The to-do is derived from the status, so
 * it goes away once either answer is stored.
 */
import dayjs from 'dayjs'
import { homeStations, stationManagers } from '@/api/audience'
import {
  encourageOrderList,
  evaluateModify,
  incentiveStatuses,
  type Incentive,
} from '@/api/serviceStation/incentive'
import { nowText, timeText } from '@server/core/clock'
import { collection } from '@server/core/database'
import { stationDictionaries } from '@server/core/dictionaries'
import { finds, pageOf } from '@server/core/lists'
import { users } from '@server/core/people'
import { steps, visible } from '@server/core/records'
import { refuseUnless } from '@server/core/refusal'
import { isIn, serve } from '@server/core/serve'
import { todosAbout } from '@server/office/todos'
import { serviceOrders } from './serviceOrder'

const { paid, received, notReceived } = incentiveStatuses
stationDictionaries.add({
  inspire_status: { [paid]: '待确认', [received]: '已收款', [notReceived]: '未收款' },
})

/**
 * Each worker of a finished demo order gets an incentive: 50 for the first in the list, 20 for
 * each other one. Three workers make 50, 20 and 20. Orders with the status FINISHED count as
 * confirmed 50 minutes after the finish mark, 30 after settlement.
 */
const incentives = collection<Omit<Incentive, 'id'> & { orgId: number }>('incentives', () =>
  serviceOrders
    .demo(order => Boolean(order.marks.finish))
    .flatMap(({ id, orderNo, orgId, workerIdList, marks, status }) =>
      workerIdList.map((userId, place) => {
        const { name, phone } = users.get(userId)!
        const after = (minutes: number) => timeText(dayjs(marks.finish!.time).add(minutes, 'minute'))
        const isConfirmed = status === 'FINISHED'
        return {
          orgId,
          workOrderId: id,
          workOrderNo: orderNo,
          workerName: name,
          workerPhone: phone,
          inspireAmt: place ? 20 : 50,
          settleTime: after(20),
          inspireStatus: isConfirmed ? received : paid,
          confirmTime: isConfirmed ? after(50) : undefined,
        }
      }),
    ),
)

/** People who run the station see all incentives, others what was paid to them. */
const ours = visible(
  incentives,
  '评价激励',
  (one, call) =>
    one.orgId === call.org.id && (one.workerPhone === call.user.phone || isIn(stationManagers, call)),
)
/**
 * An incentive reported as missing can still be confirmed later, but received is final, as no step
 * leads out of it.
 */
const step = steps(incentives, 'inspireStatus', {
  confirm: [[paid, notReceived], received],
  report: [[paid], notReceived],
})

// The receiver of an incentive says whether it has arrived.
todosAbout(incentives, (some, { orgId, userId }) => {
  // Workers are matched by phone, since an incentive holds no user id.
  const { phone } = users.get(userId)!
  return some
    .filter(one => one.orgId === orgId && one.workerPhone === phone && one.inspireStatus === paid)
    .map(({ workOrderNo, inspireAmt, settleTime }) => ({
      bizNo: workOrderNo,
      bizTypeDesc: '评价激励',
      title: `${inspireAmt}元激励待确认收款`,
      appUrl: `/serviceStation/evaluateEncourage/index?workOrderNo=${workOrderNo}`,
      submitted: settleTime,
    }))
})

// An empty status stands for all of them.
serve(encourageOrderList, homeStations, ({ workOrderNo, inspireStatus, ...page }, call) =>
  pageOf(
    ours(call).all(
      one =>
        finds(workOrderNo, one.workOrderNo) && (inspireStatus === '' || one.inspireStatus === inspireStatus),
    ),
    page,
  ),
)

serve(evaluateModify, homeStations, ({ id, inspireStatus }, call) => {
  const incentive = ours(call).need(id)
  // Keeps a request from naming paid as its target, which would otherwise end up in the report
  // branch below.
  refuseUnless([received, notReceived].includes(inspireStatus), '收款状态有误')
  if (inspireStatus === received) step.confirm(incentive, { confirmTime: nowText() })
  else step.report(incentive)
})
