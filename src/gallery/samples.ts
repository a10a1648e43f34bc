import type { Component } from 'vue'

/** A component in one of its states: what it is given, and the texts of its slots. */
interface Sample {
  props?: Record<string, unknown>
  slots?: Record<string, string>
  /** The component's function that opens it, with its arguments. Otherwise `open()`. */
  call?: [name: string, ...args: unknown[]]
}

export interface Samples {
  component: Component
  states: Record<string, Sample>
}

/** Shows a component in the gallery: `export default samples(FormRow, { empty: {}, filled: { props: … } })`. */
export const samples = (component: Component, states: Record<string, Sample>): Samples => ({
  component,
  states,
})

const files = import.meta.glob<{ default: Samples }>('./samples/*.ts')

/** The samples by the names of their files. */
export const allSamples = Object.fromEntries(
  Object.entries(files).map(([path, load]) => [
    path.slice('./samples/'.length, -'.ts'.length),
    async () => (await load()).default,
  ]),
)
