import { debounce } from 'es-toolkit'
import { onUnmounted, shallowRef, watch } from 'vue'
import { queryCondition, type ConditionRecord } from '@/api/marketing/energyCalculation'
import { latest } from '@/utils/latest'

/** The conditions to offer for a name that is being typed: without one, the user's own. */
export function useConditions(name: () => string) {
  const offered = shallowRef<ConditionRecord[]>([])
  const last = latest()
  const reload = () =>
    last(
      queryCondition({ name: name() }).catch(() => []),
      found => (offered.value = found),
    )
  const reloadSoon = debounce(reload, 500)
  watch(name, () => reloadSoon())
  onUnmounted(reloadSoon.cancel)
  void reload()
  return { offered, reload }
}
