import { Directory, Filesystem } from '@capacitor/filesystem'
import { omit, omitBy } from 'es-toolkit'
import { decodeBase64 } from './base64'
import { writePieces } from './localFiles'
import { longestAbsence, stored } from './storage'

/** The description of a kept file. */
interface Note {
  name: string
  type: string
  size: number
  place?: string
}
export const notes = stored<Partial<Record<string, Note>>>('keptFiles')

const directory = Directory.Data
const prefix = 'kept-'
/** Ids begin with the time, by which old files are found. */
const newId = () => prefix + Date.now() + Math.random()
/** Files are kept as long as typed text. */
const isOld = (id: string) => id < prefix + (Date.now() - longestAbsence)

async function deleteOld() {
  const { files } = await Filesystem.readdir({ path: '', directory })
  for (const { name } of files)
    if (name.startsWith(prefix) && isOld(name)) await Filesystem.deleteFile({ path: name, directory })
}
deleteOld().catch(() => {}) // the folder may not exist yet

/** The files of this run of the app, each with a promise that it is written. */
const held = new Map<string, Promise<unknown>>()

/**
 * Keeps files until they are uploaded, also when the phone ends the app. They belong to the user and the organisation, and
 * are found again by their `place`.
 */
export const keptFiles = {
  keep(file: File) {
    const id = newId()
    const written = writePieces({ path: id, directory }, file).catch(() => {}) // a full phone keeps no copy
    held.set(id, written)
    const { name, type, size } = file
    notes.set({ ...omitBy(notes.get() ?? {}, (_, one) => isOld(one)), [id]: { name, type, size } })
    return id
  },
  /** Adds fields to the description. */
  note(id: string, more: Partial<Note> | Record<string, unknown>) {
    const all = notes.get()
    if (all?.[id]) notes.set({ ...all, [id]: { ...all[id], ...more } })
  },
  /** The descriptions of files that an earlier run has left at this place. */
  take<More extends object>(place: string) {
    const left = Object.entries(notes.get() ?? {}).filter(
      ([id, note]) => note!.place === place && !held.has(id),
    )
    for (const [id] of left) held.set(id, Promise.resolve())
    return left.map(([id, note]) => ({ ...(note as Note & More), id }))
  },
  /** Returns undefined if the app ended before the whole file was written. */
  async read({ id, name, type, size }: Note & { id: string }) {
    const written = await Filesystem.readFile({ path: id, directory }).catch(() => undefined)
    const file = written && new File([decodeBase64(written.data as string)], name, { type })
    return file?.size === size ? file : undefined
  },
  forget(id: string) {
    const all = notes.get()
    // Without a description here, the file belongs to a user who has signed out, and finds it later.
    if (all?.[id]) {
      notes.set(omit(all, [id]))
      const gone = held.get(id)?.then(() => Filesystem.deleteFile({ path: id, directory }))
      gone?.catch(() => {}) // it may never have been written
    }
    held.delete(id)
  },
}
