import { Teleport } from 'vue'

const { remove } = Teleport as unknown as { remove(...all: unknown[]): void }

/**
 * Wraps a page so that Vue can remove it after an error has left it half drawn. Otherwise removing it fails, and all other
 * pages stop working. Only a teleport has a `remove` of its own, so this is one without a target.
 */
export const HalfDrawn = {
  ...Teleport,
  remove(...all: unknown[]) {
    try {
      remove(...all)
    } catch {} // the surrounding element removes the rest
  },
}
