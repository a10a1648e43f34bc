import { usePage } from '@/runtime/usePage'
import { useUserStore } from '@/store/modules/user'

/** For a list that shows consultants their own leads, and managers all of the store. */
export function useOpenLead() {
  const { open } = usePage()
  const user = useUserStore()
  return ({ clueId }: { clueId: string }) => {
    const ismanager = String(user.digitalMarketingRole !== 'SALER')
    return open('/digitalMarketing/clue/myClues/detail', { id: clueId, ismanager })
  }
}
