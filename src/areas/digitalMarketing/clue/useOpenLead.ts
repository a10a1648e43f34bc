import type { PrivateClue, TodayClue } from '@/api/digitalMarketing/leadLists'
import { usePage } from '@/runtime/usePage'
import { useUserStore } from '@/store/modules/user'

type Followed = Pick<TodayClue, 'clueId' | 'followName'> & Pick<PrivateClue, 'userName'>

/** Opens a lead, only to read if it is a colleague's. Consultants see their own leads, managers all of the store. */
export function useOpenLead() {
  const { open } = usePage()
  const user = useUserStore()
  return ({ clueId, followName, userName = followName }: Followed) => {
    const isOwn = user.digitalMarketingRole === 'SALER' || userName === user.userData?.accountName
    return open('/digitalMarketing/clue/myClues/detail', { id: clueId, ismanager: String(!isOwn) })
  }
}
