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
/** The keys of those that are on their way. */
const underWay = new Set<string>()
const listeners = new Map<string, () => unknown>()

const send = ({ method, path, declaration, params, key }: Note) =>
  ({ get, post, put, delete: del })[method]<unknown, unknown>(path, declaration)(params, { key })

function forget({ key }: Note) {
  listeners.delete(key)
  const others = (waiting.get() ?? []).filter(one => one.key !== key)
  waiting.set(others.length ? others : undefined)
}

async function deliver(note: Note, params = note.params) {
  underWay.add(note.key)
  try {
    await send({ ...note, params })
  } catch (error) {
    if (isRefusal(error)) forget(note)
    throw error
  } finally {
    underWay.delete(note.key)
  }
  const heard = listeners.get(note.key)
  forget(note)
  heard?.()
}

/**
 * Tells the server of what has happened already and can't be done again, such as a call. It rejects when the first
 * try fails, but the note is kept, also over a restart, and sent each time that its user is back, until the server has
 * `heard`. `late` is what it then says, if that differs.
 */
export function tell<Params>(
  operation: Operation<Params, unknown>,
  params: Params,
  { late = params, heard }: { late?: Params; heard?: () => unknown } = {},
) {
  const key = newId()
  const note = { ...pick(operation, ['method', 'path', 'declaration']), params: late, key }
  waiting.set([...(waiting.get() ?? []), note])
  if (heard) listeners.set(key, heard)
  return deliver(note, params)
}

/** For whoever has just come, or has a line again. Another user's notes wait for their own. */
export function resendNotes() {
  if (!kept.token.get()) return
  for (const note of waiting.get() ?? []) if (!underWay.has(note.key)) deliver(note).catch(() => {})
}

/** For who is about to be signed out, maybe for good on this phone: all that waits goes out at once, if it can. */
export const sendNotes = () =>
  Promise.allSettled((waiting.get() ?? []).map(note => send(note).then(() => forget(note))))
