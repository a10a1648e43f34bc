import { pressBack } from '@/runtime/stack'
import { usePage } from '@/runtime/usePage'

export const root = '/marketing/crm/returnToCompanyInspection'

/** Goes one page back, or to the list if there is no page below. */
export function useBack() {
  const { relaunch } = usePage()
  return () => void (pressBack() || relaunch(`${root}/index`))
}
