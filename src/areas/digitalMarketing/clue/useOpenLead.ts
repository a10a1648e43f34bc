import { usePage } from '@/runtime/usePage'
import { useUserStore } from '@/store/modules/user'

/** A row of a list. Only where it has no `clueId`, its `id` is the lead's. */
interface Row {
  id: string
  clueId?: string
  userName?: string
  followName?: string
}

/** Opens a lead, only to read if it is a colleague's. Consultants see their own leads, managers all of the store. */
export function useOpenLead() {
  const { open } = usePage()
  const user = useUserStore()
  return ({ id, clueId = id, followName, userName = followName }: Row) => {
    const isOwn = user.digitalMarketingRole === 'SALER' || userName === user.userData?.accountName
    return open('/digitalMarketing/clue/myClues/detail', { id: clueId, ismanager: String(!isOwn) })
  }
}
