import type { MarketingRole, UserRecord } from '@/api/login'

declare module '@/runtime/emitter' {
  interface AppEvents {
    /** What the home page tells its tabs. */
    udpateMessage: { message: string }
    udpateMaterial: void
    onshow: void
    startPullToRefresh: void
    switchTab: 'workbench'
    /** What it hears. Type 0 asks for the leads to hand out, 1 for those to call first. */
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

/** People in digital marketing have tabs of their own. The others see what their organisation offers. */
export function tabsFor(role: MarketingRole, user?: UserRecord) {
  if (role !== 'NONE') return fullTabList
  const offered: Partial<Record<TabName, boolean>> = {
    ai: agentsOf(user).length > 0,
    material: isFerro(user) || ['KORVEL_FACTORY', 'SOCIAL'].includes(user?.orgExtType ?? ''),
  }
  return miniTabList.filter(name => offered[name] ?? true)
}

/** Whether the materials load again: with four tabs when the user leaves them, with five on coming to them. */
export const updatesMaterial = (count: number, from: TabName | undefined, to: TabName) =>
  from !== to && (count === 4 ? from : count === 5 ? to : '') === 'material'
