import type { MarketingRole, UserRecord } from '@/api/login'

declare module '@/runtime/emitter' {
  interface AppEvents {
    /** Events from the home page to its tabs: this one and the next four. */
    udpateMessage: { message: string }
    udpateMaterial: void
    onshow: void
    startPullToRefresh: void
    switchTab: 'workbench'
    /** Asks the home page for the to-do tab: with the leads to hand out (0), or those to call first (1). */
    switchTabToPending: { type: 0 | 1 }
  }
}

export type TabName = 'todo' | 'workbench' | 'add' | 'msg' | 'ai' | 'material' | 'me'

const miniTabList: TabName[] = ['workbench', 'msg', 'ai', 'material', 'me']
const fullTabList: TabName[] = ['todo', 'workbench', 'add', 'material', 'me']

/** The maker's own sales company, whose people get to know the AI assistant. */
export const isFerro = (user?: UserRecord) => user?.orgId === 12

/** The AI agents that the organisation offers. */
export const agentsOf = (user?: UserRecord) =>
  (user?.categorys ?? []).filter(({ aiIntegrate, aiAgentId }) => aiIntegrate && aiAgentId)

/** The tabs of the home page. People in digital marketing have all, and others those that their organisation offers. */
export function tabsFor(role: MarketingRole, user?: UserRecord) {
  if (role !== 'NONE') return fullTabList
  const offered: Partial<Record<TabName, boolean>> = {
    ai: agentsOf(user).length > 0,
    material: isFerro(user) || ['KORVEL_FACTORY', 'SOCIAL'].includes(user?.orgExtType ?? ''),
  }
  return miniTabList.filter(name => offered[name] ?? true)
}

/** Whether a change of the tab loads the materials again: with four tabs when leaving them, with five when opening them. */
export const updatesMaterial = (count: number, from: TabName | undefined, to: TabName) =>
  from !== to && (count === 4 ? from : count === 5 ? to : '') === 'material'
