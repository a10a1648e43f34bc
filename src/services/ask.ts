import { messageOf } from '@/api/operation'
import { loading, toast } from '@/runtime/feedback'

/**
 * Asks the server with the page covered. A failure shows its message, and answers with nothing:
 *
 *     const customer = await ask(() => companyDetail({ id }))
 *     if (!customer) return
 */
export async function ask<T>(request: () => Promise<T>, failure = '网络超时') {
  try {
    return await loading('加载中', request)
  } catch (error) {
    toast(messageOf(error, failure))
  }
}
