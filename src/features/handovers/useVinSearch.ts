import { ref } from 'vue'
import { t } from '@/locale'
import { onAppEvent } from '@/runtime/emitter'
import { usePage } from '@/runtime/usePage'

/** Searches a list through the search page, whose event reaches all lists: only the list on top takes it. */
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
