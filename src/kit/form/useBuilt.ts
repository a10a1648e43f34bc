import { ref, watch } from 'vue'
import { usePage } from '@/runtime/usePage'

/**
 * Returns how many cards of a list to build by now: ten at first, and soon all of them. Building hundreds at once would take
 * seconds.
 *
 *     const built = useBuilt(() => items.length)
 *     // v-for="item in items.slice(0, built)"
 */
export function useBuilt(length: () => number) {
  const { after } = usePage()
  const built = ref(10)
  watch(
    () => length() >= built.value && built.value,
    isMissing => isMissing && after(20, () => (built.value += 10)),
    { immediate: true },
  )
  return built
}
