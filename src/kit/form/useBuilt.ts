import { ref, watch } from 'vue'
import { usePage } from '@/runtime/usePage'

/**
 * How many cards of a list to build so far, always one more than there are in the end. Hundreds take seconds, so the first
 * ones come first.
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
