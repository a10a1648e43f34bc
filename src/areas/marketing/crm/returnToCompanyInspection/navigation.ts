import { pressBack } from '@/runtime/stack'
import { usePage } from '@/runtime/usePage'

export const root = '/marketing/crm/returnToCompanyInspection'

/** One page back; or to the list, from a page that was opened by its address. */
export function useBack() {
  const { relaunch } = usePage()
  return () => void (pressBack() || relaunch(`${root}/index`))
}
