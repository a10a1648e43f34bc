import { getMyClueList } from '@/api/digitalMarketing/leadLists'
import type { Ask } from '@e2e/support'

export const wholeList = { pageNum: 1, pageSize: 100 }

/** One of the user's own leads at a stage, which is neither overdue nor from the hotline. */
export async function leadAt(ask: Ask, stage: number) {
  const { list } = await ask(getMyClueList, { reqStatus: 0, ...wholeList })
  return list.find(one => one.followStatus === stage && !one.overdueDay && one.channelParent !== 'CLUE_14')!
}
