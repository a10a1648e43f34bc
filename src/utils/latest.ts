import { onScopeDispose } from 'vue'

/**
 * Lets only the last question's answer count: `const last = latest()`, then
 * `await last(search(text), found => (list.value = found))`. An answer that comes after a newer question is
 * dropped, and so is its failure; so is one that comes after the component has gone.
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
