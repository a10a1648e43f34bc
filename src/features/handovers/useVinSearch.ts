import { ref } from 'vue'
import { t } from '@/locale'
import { onAppEvent } from '@/runtime/emitter'
import { onHide } from '@/runtime/lifecycle'
import { usePage } from '@/runtime/usePage'

/** A list's search through the search page. Its answer reaches all lists, so only the one that asked takes it. */
export function useVinSearch() {
  const { open } = usePage()
  const vin = ref('')
  let [isAsking, hasAsked] = [false, false]
  onHide(() => ([isAsking, hasAsked] = [false, isAsking]))
  onAppEvent('getSearchlist', text => {
    if (hasAsked) vin.value = text
    hasAsked = false
  })

  function search() {
    isAsking = true
    open('/digitalMarketing/search/index', {
      key: 'serviceAcceptanceOrder',
      searchPlaceholder: t('bootOrder.indexEnterVin'),
    })
  }
  return { vin, search }
}
