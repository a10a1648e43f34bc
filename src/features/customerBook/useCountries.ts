import { shallowRef } from 'vue'
import { askQuietly } from '@/services/ask'
import { loadCountries, type Country } from '@/utils/countries'

/** The country table, which is empty until it is there. */
export function useCountries() {
  const countries = shallowRef<Country[]>([])
  void askQuietly(async () => (countries.value = await loadCountries()))
  return countries
}
