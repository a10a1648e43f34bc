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
  /** What the form itself only gets with the answer to its last save. */
  let learnt: Body['id'] | undefined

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
  return async (form: Body) => {
    const body = form.id || !learnt ? form : { ...form, id: learnt }
    if (body.id || !unanswered || isEqual(unanswered, body)) return attempt(body)
    learnt = (await attempt(unanswered)).id
    return attempt({ ...body, id: learnt })
  }
}
