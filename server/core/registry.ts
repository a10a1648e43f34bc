/**
 * What subjects declare under names that must differ. A second declaration fails the tests. In the running
 * server it replaces the first, since a module that was edited declares its things again.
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
