export type Stored<T> = Readonly<T & { id: number }>

/** Freezes a value with all that it holds. */
export const frozen = <T>(value: T): T => {
  if (value && typeof value === 'object' && !Object.isFrozen(value)) {
    Object.freeze(value)
    Object.values(value).forEach(frozen)
  }
  return value
}

/** The key of a value in an index. 12 and "12" have the same, since pages may send an id as text. */
const keyOf = (value: unknown) => (typeof value === 'number' ? String(value) : value)

/** The ids of the records that have each value in one field. */
class Index {
  readonly #ids = new Map<unknown, Set<number>>()

  get(value: unknown) {
    return [...(this.#ids.get(keyOf(value)) ?? [])].sort((a, b) => a - b)
  }

  add(value: unknown, id: number) {
    const key = keyOf(value)
    if (!this.#ids.has(key)) this.#ids.set(key, new Set())
    this.#ids.get(key)!.add(id)
  }

  remove(value: unknown, id: number) {
    const ids = this.#ids.get(keyOf(value))!
    ids.delete(id)
    if (!ids.size) this.#ids.delete(keyOf(value))
  }
}

/**
 * The records of one kind. Every change goes through `set`, also when it is undone, which keeps the indexes up to date.
 * A field gets its index at the first `where`.
 */
export class Rows<T extends object> {
  /** The records as they were when the collection was loaded. */
  loaded: readonly Stored<T>[]
  readonly #records = new Map<number, Stored<T>>()
  readonly #indexes = new Map<keyof T, Index>()
  changeCount = 0

  constructor(records: Stored<T>[] = []) {
    for (const record of records) this.set(record.id, record)
    this.loaded = records
  }

  get(id: number) {
    return this.#records.get(id)
  }

  values() {
    return this.#records.values()
  }

  where<Field extends keyof T>(field: Field, value: T[Field] | undefined) {
    let index = this.#indexes.get(field)
    if (!index) {
      this.#indexes.set(field, (index = new Index()))
      for (const record of this.values()) index.add(record[field], record.id)
    }
    return index.get(value).map(id => this.#records.get(id)!)
  }

  set(id: number, record: Stored<T> | undefined) {
    this.changeCount++
    const before = this.#records.get(id)
    for (const [field, index] of this.#indexes) {
      if (before) index.remove(before[field], id)
      if (record) index.add(record[field], id)
    }
    if (record) this.#records.set(id, record)
    else this.#records.delete(id)
  }

  sort() {
    const sorted = [...this.values()].sort((a, b) => a.id - b.id)
    this.#records.clear()
    for (const record of sorted) this.#records.set(record.id, record)
  }
}
