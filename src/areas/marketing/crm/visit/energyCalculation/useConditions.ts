import { debounce } from 'es-toolkit'
import { computed, onUnmounted, ref, watch } from 'vue'
import { queryCondition } from '@/api/marketing/energyCalculation'
import { useRecord } from '@/kit/page/useRecord'

/** The conditions whose names contain the typed text. Without a text, these are the user's own. */
export function useConditions(name: () => string) {
  const asked = ref(name())
  const askSoon = debounce(() => (asked.value = name()), 500)
  watch(name, () => askSoon())
  onUnmounted(askSoon.cancel)
  const found = useRecord(() => queryCondition({ name: asked.value }), {
    failed: false,
    watch: () => asked.value,
  })
  return { offered: computed(() => found.data ?? []), reload: found.refresh }
}
