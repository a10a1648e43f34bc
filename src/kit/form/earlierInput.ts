import { mapKeys, mapValues } from 'es-toolkit'
import type { Write } from '@/request/repeats'
import type { Input } from './keptInput'
import type { Fields } from './merging'

/** What forms were called, and what they are called now. */
const names: [before: RegExp, now: string][] = [
  [/^application\/(\d+)\/undefined$/, 'application/of$1'],
  [/^stationReview\/(\d+)$/, 'stationReview/$1/'],
  [/^bootOrder\/(\d+)\/(\w+)\/.*/, 'bootOrder/$2/$1'],
]
const nameNow = (name: string) => names.reduce((text, [before, now]) => text.replace(before, now), name)

/** The fields of such a text. A month's plan held its rows as a list. */
function fieldsIn(text: string): Fields {
  const { targets, ...fields } = JSON.parse(text)
  if (!targets) return fields
  const rows = targets.map((row: Fields) => [`row ${row.customerId}`, JSON.stringify(row)])
  return { ...fields, targets: Object.fromEntries(rows) }
}

/** Customers and plans were one text, later that of a customer with what had been loaded. */
function unpacked(input: Input): Input {
  const [before, after] = [input.loaded.entered, input.typed.entered]
  if (!after) return input
  const [loaded, typed] = after.startsWith('[') ? JSON.parse(after) : [before, after].map(fieldsIn)
  return { ...input, loaded, typed }
}

/** What had sent it told neither its tap, nor its place there, nor its rivals, and all that it took back as one. */
const triesNow = (tries?: Write[]) =>
  tries?.map(one => ({
    ...one,
    tap: one.tap ?? one.key,
    place: one.place ?? 0,
    rivals: one.rivals ?? [],
    replaced: one.followed ? one.replaced : [],
    followed: one.followed ?? one.replaced,
  }))

/** What earlier versions of the app have kept of half-filled forms, as this one keeps it. */
export const asKeptNow = (inputs: Record<string, Input> = {}) =>
  mapValues(
    mapKeys(inputs, (_, name) => nameNow(name)),
    input => ({ ...unpacked(input), tries: triesNow(input.tries) }),
  )
