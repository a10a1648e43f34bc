import { ref } from 'vue'
import { t } from '@/locale'
import { onAppEvent } from '@/runtime/emitter'
import { usePage } from '@/runtime/usePage'

/** A list's search through the search page. Its answer reaches all lists, so only the one that is back takes it. */
export function useVinSearch() {
  const { open, isOnTop } = usePage()
  const vin = ref('')
  onAppEvent('getSearchlist', text => isOnTop() && (vin.value = text))

  const search = () =>
    open('/digitalMarketing/search/index', {
      key: 'serviceAcceptanceOrder',
      searchPlaceholder: t('bootOrder.indexEnterVin'),
    })
  return { vin, search }
}
