import { ref, watch } from 'vue'
import { usePage } from '@/runtime/usePage'

/**
 * How many of a list's cards to build so far: hundreds take seconds, so those in view come first. There is always room
 * for one more.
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
