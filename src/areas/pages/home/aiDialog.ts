import { queryAgentNoRemind, saveAgentNoRemind } from '@/api/common'
import { queryRoleGroup } from '@/api/dmcrm'
import { modal } from '@/runtime/feedback'
import { useUserStore } from '@/store/modules/user'
import { latest } from '@/utils/latest'

/** The groups of people who are to get to know the AI assistant. */
const invited = [8240, 8320]

/** Offers the assistant to people who may not know it yet, until they want no more of that. */
export function useAiDialog(aiStartExperience: () => void) {
  const user = useUserStore()
  const last = latest()

  return async function queryAndShowAiDialog() {
    const { userData, org } = user
    if (!userData || !org) return
    const place = { categoryId: org.orgCategoryId, terminal: 2 } as const

    const isWanted = async () => {
      if (await queryAgentNoRemind(place).catch(() => false)) return false
      const groups = await queryRoleGroup({ userId: userData.userId }).catch(() => [])
      return Array.isArray(groups) && groups.some(({ groupId }) => invited.includes(Number(groupId)))
    }
    await last(isWanted(), async wanted => {
      if (!wanted || user.org?.id !== org.id) return
      const starts = await modal({
        title: 'AI助手上线了',
        content: '查客户、写总结，都可以交给它。',
        confirmText: '立即体验',
        cancelText: '不再提醒',
      })
      if (starts) aiStartExperience()
      else saveAgentNoRemind(place).catch(() => {})
    })
  }
}
