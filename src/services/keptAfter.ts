import { isRefusal, messageOf } from '@/api/operation'
import { toast } from '@/runtime/feedback'
import { notYet } from '@/utils/results'

/** How a taker of `onResult` ends when its request has failed: it tells so, and tries again unless the server said no. */
export function keptAfter(error: unknown, failed = '网络超时') {
  toast(messageOf(error, failed))
  return isRefusal(error) ? undefined : notYet
}
