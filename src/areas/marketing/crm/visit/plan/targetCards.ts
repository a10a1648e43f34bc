import type { TargetFleet, TargetSave, VisitTarget } from '@/api/marketing/dailyWork'
import { messageOf } from '@/api/operation'
import { toast } from '@/runtime/feedback'

export const blankFleet = (): TargetFleet => ({ customerId: '', customerName: '' })
export const blankCard = (id?: number): VisitTarget => ({
  id,
  ...blankFleet(),
  carNum: '',
  sonCustomerList: [blankFleet()],
})

export const targetSaveOf = ({ customerId, carNum, sonCustomerList }: VisitTarget): TargetSave => ({
  customerId,
  carNum,
  sonCustomerId: sonCustomerList.map(one => one.customerId),
})

/** Tells a failure, for longer if the message is long. */
export function tellFailure(error: unknown) {
  const message = messageOf(error, '网络超时')
  toast(message, { duration: message.length >= 10 ? 5000 : 2000 })
}
