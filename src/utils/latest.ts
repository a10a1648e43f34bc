import { onScopeDispose } from 'vue'

/**
 * Uses only the answer to the last request. Earlier answers and failures are ignored, and all of them once the component has
 * gone.
 *
 *     const takeLatest = latest()
 *     await takeLatest(search(text), found => (list.value = found))
 */
export function latest() {
  let lastNumber = 0
  onScopeDispose(() => lastNumber++, true)
  return async <T>(answer: Promise<T>, take: (answer: T) => void): Promise<void> => {
    const number = ++lastNumber
    try {
      const value = await answer
      if (number === lastNumber) take(value)
    } catch (error) {
      if (number === lastNumber) throw error
    }
  }
}
