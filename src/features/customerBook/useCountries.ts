import { computed, markRaw } from 'vue'
import { useRecord } from '@/kit/page/useRecord'
import { loadCountries } from '@/utils/countries'

/** Returns the table of countries, empty until it has loaded. */
export function useCountries() {
  const table = useRecord(async () => markRaw(await loadCountries()))
  return computed(() => table.data ?? [])
}
