import { shallowReactive } from 'vue'

/** Beyond this number, the oldest copies are removed. */
const most = 100

/** Local copies of the latest uploaded pictures, by address. Pages show them instead of downloading the picture again. */
export const ownCopies = shallowReactive(new Map<string, string>())

export function keepCopy(picture: Blob, ...addresses: (string | undefined)[]) {
  for (const address of addresses) if (address) ownCopies.set(address, URL.createObjectURL(picture))
  for (const [address, copy] of [...ownCopies].slice(0, -most)) {
    ownCopies.delete(address)
    URL.revokeObjectURL(copy)
  }
}
