import { messageOf } from '@/api/operation'
import { loading, toast } from '@/runtime/feedback'

/** Asks the server. A failure shows its message, and answers with nothing. */
export async function askQuietly<T>(request: () => Promise<T>, failure = '网络超时') {
  try {
    return await request()
  } catch (error) {
    toast(messageOf(error, failure))
  }
}

/**
 * The same with the page covered meanwhile:
 *
 *     const customer = await ask(() => companyDetail({ id }))
 *     if (!customer) return
 */
export const ask = <T>(request: () => Promise<T>, failure?: string) =>
  askQuietly(() => loading('加载中', request), failure)
