import { isEqual } from 'es-toolkit'
import { isRefusal } from '@/api/operation'

/**
 * For a form that saves its record more than once. A first save without an answer may have made the record. So
 * after a change the next save begins with the same again, which stores nothing twice, and learns the id from it.
 */
export function savesOnce<Body extends { id?: unknown }, Saved extends { id: Body['id'] }>(
  save: (body: Body) => Promise<Saved>,
) {
  let unanswered: Body | undefined

  async function attempt(body: Body) {
    unanswered = body.id ? undefined : body
    try {
      const saved = await save(body)
      unanswered = undefined
      return saved
    } catch (error) {
      if (isRefusal(error)) unanswered = undefined
      throw error
    }
  }
  return async (body: Body) => {
    if (body.id || !unanswered || isEqual(unanswered, body)) return attempt(body)
    const { id } = await attempt(unanswered)
    return attempt({ ...body, id })
  }
}
