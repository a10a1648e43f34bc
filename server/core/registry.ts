/**
 * Things that subjects declare under unique names. A second declaration fails the tests. In the running server it
 * replaces the first, since an edited module declares its things again.
 */
export class Registry<Name, Value> extends Map<Name, Value> {
  constructor(readonly what: string) {
    super()
  }

  add(name: Name, value: Value) {
    if (this.has(name) && process.env.VITEST) throw new Error(`The ${this.what} ${name} is declared twice`)
    this.set(name, value)
    return value
  }
}
