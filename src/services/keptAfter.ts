import { isRefusal, messageOf } from '@/api/operation'
import { toast } from '@/runtime/feedback'
import { notYet } from '@/utils/results'

/** Shows a failure in a handler of `onResult`. Returns `notYet` to try again later, unless the server has refused. */
export function keptAfter(error: unknown, failed = '网络超时') {
  toast(messageOf(error, failed))
  return isRefusal(error) ? undefined : notYet
}
