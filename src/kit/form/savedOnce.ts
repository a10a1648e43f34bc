import { isEqual } from 'es-toolkit'

/**
 * For a form that saves a record and then submits it. After a failure, the next try saves nothing that is the same:
 * it sends the second step alone, which finds its answer if that only got lost. Once the form has changed, `save`
 * gets the record's id.
 */
export function savedOnce<Body, Id extends number | undefined>(
  save: (body: Body, id?: number) => Promise<Id>,
  id?: number,
) {
  let saved: unknown
  return {
    get id() {
      return id
    },
    async idOf(body: Body) {
      const sent = JSON.parse(JSON.stringify(body)) // as it goes out
      if (id && isEqual(sent, saved)) return id as Id
      saved = undefined // without an answer, nobody knows what is stored
      id = await save(body, id)
      saved = sent
      return id as Id
    },
  }
}
