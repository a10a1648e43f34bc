import { usePage } from '@/runtime/usePage'
import { useUserStore } from '@/store/modules/user'

/** For a list that shows consultants their own leads, and managers all of the store. */
export function useOpenLead() {
  const { open } = usePage()
  const ismanager = String(useUserStore().digitalMarketingRole !== 'SALER')
  return ({ clueId }: { clueId: string }) =>
    open('/digitalMarketing/clue/myClues/detail', { id: clueId, ismanager })
}
