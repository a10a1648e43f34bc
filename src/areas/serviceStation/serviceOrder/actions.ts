import { busiTypes, paymentStatuses } from '@/api/serviceStation/payment'
import {
  doneStatuses,
  firstProgress,
  isWithCrew,
  orderCodes,
  REPAIR_STATUS,
  workedAs,
  type ServiceOrder,
} from '@/api/serviceStation/serviceOrder'
import { usePage } from '@/runtime/usePage'
import { useUserStore } from '@/store/modules/user'

const { NO_DEPART, HAVE_DEPART, HAVE_ARRIVE, START_REPAIR } = REPAIR_STATUS

/** The station that enters its replaced parts by scanning. */
export const scanningStation = 13

/** The user's part in an order, and the order's progress. */
function roleIn(order: ServiceOrder) {
  const { type, repairStatusCode, leaderId, workerIdList } = order
  const { userData, hasMenu } = useUserStore()
  return {
    may: (action: keyof typeof orderCodes) => hasMenu(orderCodes[action]),
    isAt: (progress: number) => isWithCrew(order) && repairStatusCode === progress,
    leads: leaderId === userData?.userId,
    works: workerIdList.some(id => id === userData?.userId),
    isRescue: type === 'OUT_REPAIR',
  }
}

/** Whether the user can complete a repair: on a rescue its leader, in the workshop any of the crew. */
export function canComplete(order: ServiceOrder) {
  const { may, isAt, leads, works, isRescue } = roleIn(order)
  return may('repair') && isAt(START_REPAIR) && (isRescue ? leads : works)
}

/** What a station's user can do with an order now, in the order of the buttons. */
export function actionsOn(order: ServiceOrder) {
  const { settings } = useUserStore()
  const { status, type, leaderId, takeTimeStart, takeTimeEnd } = order
  const { may, isAt, leads, works, isRescue } = roleIn(order)
  const repairs = may('repair') && isAt(START_REPAIR) && leads
  const isDone = doneStatuses.includes(status)
  const shown = {
    出发: may('depart') && isAt(NO_DEPART) && works,
    到达目的地: may('arrive') && isAt(HAVE_DEPART) && leads,
    开始维修: may('repair') && isAt(HAVE_ARRIVE) && (isRescue ? leads || !leaderId : works),
    上传证明: repairs,
    二次取件: repairs && isRescue && !takeTimeStart,
    二次取件到达: repairs && isRescue && takeTimeStart && !takeTimeEnd,
    派工: may('dispatch') && status === 'NO_DISPATCHED',
    改派: may('reassign') && isAt(firstProgress(type)),
    转派: may('transfer') && status === 'NO_DISPATCHED' && settings?.fictitionFlag,
    异常完工: may('abnormal') && isWithCrew(order) && order.canAbnormalFinish,
    录入信息: isDone && settings?.organizationId === scanningStation,
    去支付: isDone && order.paymentIsShow && order.paymentStatus === paymentStatuses.unpaid,
    申请开票: order.paymentStatus === paymentStatuses.paid && order.paymentOrderId,
  }
  return (Object.keys(shown) as (keyof typeof shown)[]).filter(name => shown[name])
}
export type Action = ReturnType<typeof actionsOn>[number]

/** The query of the two pages on which an order is completed. */
export const completionQuery = (order: ServiceOrder) => ({
  id: order.id,
  orderNo: order.orderNo,
  urlType: workedAs(order),
  powerExchangeFlag: Boolean(order.powerExchangeFlag),
})

/** Returns the function that opens the page for a departure or an arrival (`drives`). */
export function useDrive() {
  const { open } = usePage()
  return ({ id, type, orderNo, repairStatusCode }: ServiceOrder, optType: string) =>
    open('/serviceStation/serviceOrder/rescue', { id, optType, urlType: type, orderNo, repairStatusCode })
}

export function useOpenPayment() {
  const { open } = usePage()
  return (orderId: number) =>
    open('/serviceStation/terminalSales/comfimPayWay', {
      orderId,
      busiType: busiTypes.costs,
      channel: 'serviceOrder',
    })
}
