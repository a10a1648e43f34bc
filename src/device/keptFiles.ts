import { Directory, Filesystem } from '@capacitor/filesystem'
import { omit, omitBy } from 'es-toolkit'
import { decodeBase64 } from './base64'
import { writePieces } from './localFiles'
import { longestAbsence, stored } from './storage'

/** What belongs to a file. */
interface Note {
  name: string
  type: string
  size: number
  place?: string
}
export const notes = stored<Partial<Record<string, Note>>>('keptFiles')

const directory = Directory.Data
const prefix = 'kept-'
/** Each begins with the time at which its file came. */
const newId = () => prefix + Date.now() + Math.random()
/** A file stays as long as what was typed beside it. */
const isOld = (id: string) => id < prefix + (Date.now() - longestAbsence)

async function deleteOld() {
  const { files } = await Filesystem.readdir({ path: '', directory })
  for (const { name } of files)
    if (name.startsWith(prefix) && isOld(name)) await Filesystem.deleteFile({ path: name, directory })
}
deleteOld().catch(() => {}) // there may be no folder yet

/** Those that this run of the app has in hand, each with the end of its writing. */
const held = new Map<string, Promise<unknown>>()

/**
 * Files that the phone may not lose with the app. Like what is `stored`, they belong to the user in their organisation.
 * The next run finds them by their place.
 */
export const keptFiles = {
  keep(file: File) {
    const id = newId()
    const written = writePieces({ path: id, directory }, file).catch(() => {}) // a full phone goes on without
    held.set(id, written)
    const { name, type, size } = file
    notes.set({ ...omitBy(notes.get() ?? {}, (_, one) => isOld(one)), [id]: { name, type, size } })
    return id
  },
  /** Adds to what comes back with the file. */
  note(id: string, more: Partial<Note> | Record<string, unknown>) {
    const all = notes.get()
    if (all?.[id]) notes.set({ ...all, [id]: { ...all[id], ...more } })
  },
  /** The names and notes of what an earlier run has left at this place. */
  take<More extends object>(place: string) {
    const left = Object.entries(notes.get() ?? {}).filter(
      ([id, note]) => note!.place === place && !held.has(id),
    )
    for (const [id] of left) held.set(id, Promise.resolve())
    return left.map(([id, note]) => ({ ...(note as Note & More), id }))
  },
  /** Nothing where the app ended before the whole file was written. */
  async read({ id, name, type, size }: Note & { id: string }) {
    const written = await Filesystem.readFile({ path: id, directory }).catch(() => undefined)
    const file = written && new File([decodeBase64(written.data as string)], name, { type })
    return file?.size === size ? file : undefined
  },
  forget(id: string) {
    const all = notes.get()
    // Without a note here, the file's user has signed out, and finds it when he is back.
    if (all?.[id]) {
      notes.set(omit(all, [id]))
      const gone = held.get(id)?.then(() => Filesystem.deleteFile({ path: id, directory }))
      gone?.catch(() => {}) // it may never have been written
    }
    held.delete(id)
  },
}
