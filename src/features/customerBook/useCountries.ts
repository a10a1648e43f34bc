import { computed, markRaw } from 'vue'
import { useRecord } from '@/kit/page/useRecord'
import { loadCountries } from '@/utils/countries'

/** The country table, which is empty until it is there. */
export function useCountries() {
  const table = useRecord(async () => markRaw(await loadCountries()))
  return computed(() => table.data ?? [])
}
