import { ref } from 'vue'
import { useSearchPage } from '@/features/search/useSearchPage'
import { t } from '@/locale'

/** Searches a list by VIN through the search page. */
export function useVinSearch() {
  const vin = ref('')
  const query = { key: 'serviceAcceptanceOrder', searchPlaceholder: t('bootOrder.indexEnterVin') }
  return { vin, search: useSearchPage(query, text => (vin.value = text)) }
}
