import { delay } from 'es-toolkit'
import { unanswered } from '@/api/customerBook'
import { isRefusal } from '@/api/operation'
import { isFourZeroZero, respondents, type VisitOperations, type VisitRecord } from '@/api/visits'
import { itContact } from '@/config/company'
import { toast } from '@/runtime/feedback'
import { usePage } from '@/runtime/usePage'
import { tell } from '@/services/lateNotes'
import { codes } from '@/utils/codes'
import { getCommonTime } from '@/utils/getCommonTime'
import { useDial } from '@/utils/phone'
import { isAnyNumber } from '@/utils/phoneNumbers'

type Api = Pick<VisitOperations, 'recordCall'>

/** Whether a hotline order was called back in time. */
export const callStatuses = codes([
  [unanswered, '未回访', 'red'],
  [0, '未超时', 'grey'],
  [1, '超时', 'red'],
])

type CallBack = Pick<
  VisitRecord,
  'responseTime' | 'responsedPosition' | 'interviewerName' | 'assistInterviewerName'
>

/** Returns the text of who has called back, and when. */
export function responsedContent({ responseTime, responsedPosition: position, ...order }: CallBack) {
  const name = position === respondents.second ? order.assistInterviewerName : order.interviewerName
  return (
    responseTime && `${position === respondents.visitor ? 'A岗' : 'B岗'}已响应：${responseTime} ${name ?? ''}`
  )
}

/** The longest time that the phone waits before it dials, in milliseconds. */
const longestWait = 3000

/** Calls the visited person. The phone dials whether or not the server has recorded the call. */
export function useCall(api: Api) {
  const { modal } = usePage()
  const dial = useDial()
  let isCalling = false
  return async (visit: { id: number; source?: string | number }, phone: string) => {
    if (!isAnyNumber(phone)) return toast('请输入正确的手机号')
    if (isCalling) return
    isCalling = true
    // For an empty `contractTime` the server records the present time. A late report names the time of the call.
    const call = { contractTime: '', visitId: visit.id }
    const report = tell(api.recordCall, call, { late: { ...call, contractTime: getCommonTime() } })
    const recording = report.catch(error => {
      const content = `您本次拜访客户的时间记录失败，请截图当前界面，联系IT人员${itContact.name}（${itContact.phone}）`
      if (isFourZeroZero(visit) && isRefusal(error))
        void modal({ content, confirmText: '确 定', showCancel: false })
    })
    await Promise.race([recording, delay(longestWait)])
    isCalling = false
    dial(phone)
  }
}
