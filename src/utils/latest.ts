import { onScopeDispose } from 'vue'

/**
 * Uses only the answer to the last request: `const last = latest()`, then `await last(search(text), found => (list.value =
 * found))`. Earlier answers and failures are ignored, and all of them once the component has gone.
 */
export function latest() {
  let asked = 0
  onScopeDispose(() => asked++, true)
  return async <T>(answer: Promise<T>, take: (answer: T) => void): Promise<void> => {
    const mine = ++asked
    try {
      const value = await answer
      if (mine === asked) take(value)
    } catch (error) {
      if (mine === asked) throw error
    }
  }
}
