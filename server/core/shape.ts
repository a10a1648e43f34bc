import { maxBy } from 'es-toolkit'

/** A declared type as data, which is there when the program runs. `shapePlugin.ts` derives it. */
export type Shape =
  | 'any'
  | 'text'
  | 'number'
  | 'boolean'
  | 'file'
  | { is: string | number | boolean | null }
  | { oneOf: Shape[] }
  | { list: Shape; least?: number }
  | RecordShape
  /** A type that holds itself: the list or record at this depth, counted from the outside. */
  | { again: number }

interface RecordShape {
  fields: Record<string, Shape>
  optional: string[]
  /** The shape of all other fields. Without it they are dropped. */
  others?: Shape
}

/** Says where a value differs from its shape, and how. */
export class Misfit {
  constructor(
    readonly name: string,
    readonly what: string,
  ) {}

  get message() {
    return this.name ? `参数 ${this.name} ${this.what}` : `参数${this.what}`
  }
}

interface Place {
  /** As in "contacts[0].phone". */
  name: string
  /** The lists and records around the value, from the outermost. */
  within: Shape[]
  /** How many times a type that holds itself has been entered again. */
  depth: number
  /** Queries and forms hold lists as texts, joined by commas. */
  allText: boolean
}

const deepest = 64

const misfit = ({ name }: Place, what: string) => new Misfit(name, what)

const isRecord = (value: unknown): value is Record<string, unknown> =>
  typeof value === 'object' && value !== null && !Array.isArray(value)

const spells = (value: unknown, wanted: unknown) =>
  value === wanted || (wanted !== null && typeof value !== 'object' && String(value) === String(wanted))

/** For each plain type its complaint, and a function that returns the value in this type, or undefined. */
const plain = {
  text: [
    '应为文本',
    (value: unknown) => (typeof value === 'string' || typeof value === 'number' ? String(value) : undefined),
  ],
  number: [
    '应为数字',
    (value: unknown) => {
      const number = typeof value === 'string' && value.trim() ? Number(value) : value
      return typeof number === 'number' && Math.abs(number) <= Number.MAX_SAFE_INTEGER ? number : undefined
    },
  ],
  boolean: ['应为 true 或 false', (value: unknown) => [true, false].find(one => spells(value, one))],
  file: [
    '应为文件',
    (value: unknown) => (isRecord(value) && typeof value.arrayBuffer === 'function' ? value : undefined),
  ],
} as const

/** A value that fits one of several types: unchanged if possible, or else as the type that keeps most of it. */
function fitOneOf(options: Shape[], value: unknown, place: Place) {
  const readings = options.map(option => fitAt(option, value, place))
  const fitting = readings.filter(one => !(one instanceof Misfit))
  if (fitting.includes(value)) return value
  if (fitting.length) return maxBy(fitting, one => JSON.stringify(one).length)
  // A complaint about a single field says more than one about the whole value.
  return (readings as Misfit[]).find(({ name }) => name !== place.name) ?? misfit(place, '的值不正确')
}

function fitList(shape: { list: Shape; least?: number }, value: unknown, place: Place) {
  const items = place.allText && typeof value === 'string' ? value.split(',').filter(Boolean) : value
  if (!Array.isArray(items)) return misfit(place, '应为列表')
  if (items.length < (shape.least ?? 0)) return misfit(place, `应至少有 ${shape.least} 项`)
  const within = [...place.within, shape]
  const fitted = items.map((item, at) =>
    fitAt(shape.list, item, { ...place, within, name: `${place.name}[${at}]` }),
  )
  return fitted.find(one => one instanceof Misfit) ?? fitted
}

function fitRecord(shape: RecordShape, value: unknown, place: Place) {
  if (!isRecord(value)) return misfit(place, '应为对象')
  const { fields, optional, others } = shape
  const within = [...place.within, shape]
  const kept: [string, unknown][] = []
  for (const key of new Set([...Object.keys(fields), ...(others ? Object.keys(value) : [])])) {
    const isDeclared = Object.hasOwn(fields, key)
    // Queries and forms can't hold null, so a missing field may stand for it.
    const missing = optional.includes(key) ? undefined : null
    const given = Object.hasOwn(value, key) ? value[key] : missing
    const name = place.name ? `${place.name}.${key}` : key
    const fitted = fitAt(isDeclared ? fields[key] : others!, given, { ...place, within, name })
    const isLeftOut = (given ?? '') === '' && (!isDeclared || optional.includes(key))
    if (!(fitted instanceof Misfit)) kept.push([key, fitted])
    else if (!isLeftOut) return given === null ? new Misfit(name, '不能为空') : fitted
  }
  return Object.fromEntries(kept)
}

function fitAt(shape: Shape, value: unknown, place: Place): unknown {
  if (value === undefined) return misfit(place, '不能为空')
  if (place.depth > deepest) return misfit(place, '层级过深')
  if (shape === 'any') return value
  if (typeof shape === 'string') {
    const [wanted, read] = plain[shape]
    return read(value) ?? misfit(place, wanted)
  }
  if ('is' in shape) return spells(value, shape.is) ? shape.is : misfit(place, `应为 ${shape.is}`)
  if ('oneOf' in shape) return fitOneOf(shape.oneOf, value, place)
  if ('list' in shape) return fitList(shape, value, place)
  if ('fields' in shape) return fitRecord(shape, value, place)
  return fitAt(place.within[shape.again], value, {
    ...place,
    within: place.within.slice(0, shape.again),
    depth: place.depth + 1,
  })
}

/**
 * A value as its declared type has it, or a `Misfit`. Numbers may come as texts and the reverse; null and the
 * empty text stand for an optional field that can't hold them; undeclared fields are dropped.
 */
export const fit = (shape: Shape, value: unknown, allText = false) =>
  fitAt(shape, value, { name: '', within: [], depth: 0, allText })
