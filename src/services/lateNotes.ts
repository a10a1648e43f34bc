import { pick } from 'es-toolkit'
import { del, get, isRefusal, post, put, type Operation } from '@/api/operation'
import { newId } from '@/device/ids'
import { stored } from '@/device/storage'
import { kept } from '@/store/stored'

interface Note extends Pick<Operation<unknown, unknown>, 'method' | 'path' | 'declaration'> {
  params: unknown
  /** The server takes each note once, however often it comes. */
  key: string
}

const waiting = stored<Note[]>('lateNotes')
const pause = 30_000
/** The keys of those that this run of the app has begun to send, and goes on with by itself. */
const begun = new Set<string>()

const send = ({ method, path, declaration, params, key }: Note) =>
  ({ get, post, put, delete: del })[method]<unknown, unknown>(path, declaration)(params, { key })

function forget({ key }: Note) {
  begun.delete(key)
  const others = (waiting.get() ?? []).filter(one => one.key !== key)
  waiting.set(others.length ? others : undefined)
}

async function deliver(note: Note, params = note.params, heard?: () => unknown) {
  begun.add(note.key)
  /** Another user may have signed in. The note then waits for its own. */
  function tryAgain() {
    if (!begun.has(note.key)) return
    const isTheirs = waiting.get()?.some(({ key }) => key === note.key)
    if (kept.token.get() && isTheirs) deliver(note, undefined, heard).catch(() => {})
    else setTimeout(tryAgain, pause)
  }
  try {
    await send({ ...note, params })
  } catch (error) {
    if (isRefusal(error)) forget(note)
    else setTimeout(tryAgain, pause)
    throw error
  }
  forget(note)
  heard?.()
}

/**
 * Tells the server of what has happened already and can't be done again, such as a call. It rejects when the first
 * try fails, but the note is kept, also over a restart, and sent until the server has `heard`. `late` is what it then
 * says, if that differs.
 */
export function tell<Params>(
  operation: Operation<Params, unknown>,
  params: Params,
  { late = params, heard }: { late?: Params; heard?: () => unknown } = {},
) {
  const key = newId()
  const note = { ...pick(operation, ['method', 'path', 'declaration']), params: late, key }
  waiting.set([...(waiting.get() ?? []), note])
  return deliver(note, params, heard)
}

/** For whoever has just come: what the app couldn't send before it ended. */
export function resendNotes() {
  for (const note of waiting.get() ?? []) if (!begun.has(note.key)) deliver(note).catch(() => {})
}

/** For who is about to be signed out, maybe for good on this phone: all that waits goes out at once, if it can. */
export const sendNotes = () =>
  Promise.allSettled((waiting.get() ?? []).map(note => send(note).then(() => forget(note))))
