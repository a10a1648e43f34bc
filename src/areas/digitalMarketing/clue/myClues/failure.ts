import { messageOf } from '@/api/operation'
import { toast } from '@/runtime/feedback'

/** The pages of a lead show a failure a little longer. */
export const tellFailure = (error: unknown) => toast(messageOf(error, '网络超时'), { duration: 3000 })
