import { Teleport } from 'vue'

const { remove } = Teleport as unknown as { remove(...all: unknown[]): void }

/**
 * Goes around what an error may leave half drawn. Vue fails as it takes that away, and all other pages would stand still.
 * Only a teleport, here one to nowhere, has its own way to remove what it holds.
 */
export const HalfDrawn = {
  ...Teleport,
  remove(...all: unknown[]) {
    try {
      remove(...all)
    } catch {} // the rest goes with the element around it
  },
}
