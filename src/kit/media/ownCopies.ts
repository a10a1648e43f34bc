import { shallowReactive } from 'vue'

/** The oldest make room. */
const most = 100

/**
 * The phone's own copies of the pictures that it has sent last, by address. On no page need they come down again, which
 * takes a slow line as long as sending them.
 */
export const ownCopies = shallowReactive(new Map<string, string>())

export function keepCopy(picture: Blob, ...addresses: (string | undefined)[]) {
  for (const address of addresses) if (address) ownCopies.set(address, URL.createObjectURL(picture))
  for (const [address, copy] of [...ownCopies].slice(0, -most)) {
    ownCopies.delete(address)
    URL.revokeObjectURL(copy)
  }
}
