import { createHash } from 'node:crypto'
import { existsSync, readFileSync, readdirSync } from 'node:fs'

/** Everything below these folders, as paths from the project's root. */
export const filesIn = (...folders) =>
  folders.filter(existsSync).flatMap(folder =>
    readdirSync(folder, { withFileTypes: true }).flatMap(entry => {
      const path = `${folder}/${entry.name}`
      return entry.isDirectory() ? filesIn(path) : path
    }),
  )

/** A text that changes when one of the files does. */
export const digest = files =>
  files.reduce((hash, file) => hash.update(file).update(readFileSync(file)), createHash('md5')).digest('hex')

export const readJson = file => (existsSync(file) ? JSON.parse(readFileSync(file, 'utf8')) : undefined)
