import type { VisitOperations, VisitRecord } from '@/api/visits'
import { isFourZeroZero } from '@/api/visits'
import { itContact } from '@/config/company'
import { dial } from '@/device/phone'
import { stored } from '@/device/storage'
import { toast } from '@/runtime/feedback'
import { usePage } from '@/runtime/usePage'
import { codes } from '@/utils/codes'
import { isMobileNumber } from '@/utils/phoneNumbers'
import { nowTime } from './visitRecord'

type Api = Pick<VisitOperations, 'recordCall'>

/** Whether a hotline order was called back in time. */
export const callStatuses = codes([
  [-1, '未回访', 'red'],
  [0, '未超时', 'grey'],
  [1, '超时', 'red'],
])

type Response = Pick<
  VisitRecord,
  'responseTime' | 'responsedPosition' | 'interviewerName' | 'assistInterviewerName'
>

/** Who has called back, and when. */
export function responsedContent({ responseTime, responsedPosition: position, ...order }: Response) {
  const name = position === 2 ? order.assistInterviewerName : order.interviewerName
  return responseTime && `${position === 1 ? 'A岗' : 'B岗'}已响应：${responseTime} ${name ?? ''}`
}

/** The time of the first call that the server hasn't heard of. */
const unrecordedCall = (visitId: number) => stored<string>(`fistCallDate${visitId}`)

/** Tells the server of such a call. After a failure, the next load tries again. */
export async function resendCall(api: Api, visitId: number) {
  const kept = unrecordedCall(visitId)
  const contractTime = kept.get()
  if (contractTime) await api.recordCall({ contractTime, visitId }).then(kept.remove, () => {})
}

/** Calls the visited person. The phone dials whether the server has taken note or not. */
export function useCall(api: Api) {
  const { modal } = usePage()
  let isCalling = false
  return async (visit: { id: number; source?: string | number }, phone: string) => {
    if (!isMobileNumber(phone)) return toast('请输入正确的手机号')
    if (isCalling) return
    isCalling = true
    const calledAt = nowTime()
    try {
      await api.recordCall({ contractTime: '', visitId: visit.id })
    } catch {
      const kept = unrecordedCall(visit.id)
      kept.set(kept.get() ?? calledAt)
      const content = `您本次拜访客户的时间记录失败，请截图当前界面，联系IT人员${itContact.name}（${itContact.phone}）`
      if (isFourZeroZero(visit)) void modal({ content, confirmText: '确 定', showCancel: false })
    }
    isCalling = false
    dial(phone)
  }
}
