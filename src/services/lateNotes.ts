import { pick } from 'es-toolkit'
import { del, get, isRefusal, post, put, type Operation } from '@/api/operation'
import { newId } from '@/device/ids'
import { stored } from '@/device/storage'
import { kept } from '@/store/stored'

interface Note extends Pick<Operation<unknown, unknown>, 'method' | 'path' | 'declaration'> {
  params: unknown
  /** The key by which the server stores the note once. */
  key: string
}

const waiting = stored<Note[]>('lateNotes')
/** The keys of the notes that are being sent. */
const underWay = new Set<string>()
const listeners = new Map<string, () => unknown>()

const send = ({ method, path, declaration, params, key }: Note) =>
  ({ get, post, put, delete: del })[method]<unknown, unknown>(path, declaration)(params, { key })

function forget({ key }: Note) {
  listeners.delete(key)
  const others = (waiting.get() ?? []).filter(one => one.key !== key)
  waiting.set(others.length ? others : undefined)
}

/** Sends a note, and drops it once the server has stored or refused it. */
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
 * Reports something that has already happened, such as a call. If sending fails, this rejects, but the note is kept, also
 * over a restart, and sent again whenever the user returns. `heard` runs when the server has it. `late` replaces the
 * parameters when sent again.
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

/** Sends the waiting notes of the signed-in user. */
export function resendNotes() {
  if (!kept.token.get()) return
  for (const note of waiting.get() ?? []) if (!underWay.has(note.key)) deliver(note).catch(() => {})
}

/** Sends the waiting notes before the user is signed out. */
export const sendNotes = () =>
  Promise.allSettled((waiting.get() ?? []).map(note => send(note).then(() => forget(note))))
