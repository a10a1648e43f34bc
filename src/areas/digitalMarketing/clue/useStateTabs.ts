import { computed } from 'vue'
import { myStates, type LeadState } from '@/api/digitalMarketing/leadLists'
import { useUserStore } from '@/store/modules/user'
import { states } from './cards'

const managerStates: LeadState[] = ['wait', ...myStates]

/** A tab for each state of the user's leads. Only managers see leads without a consultant. */
export function useStateTabs() {
  const user = useUserStore()
  return computed(() => {
    const shown = user.digitalMarketingRole === 'SALER' ? myStates : managerStates
    return shown.map(value => ({ name: states.text(value), value }))
  })
}
