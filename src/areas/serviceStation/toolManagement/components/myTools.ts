import { expiryOf, getToolInstanceListMe, type ToolInstance } from '@/api/toolManagement/tools'
import { allRows } from '@/kit/list/allRows'

/** Whether a tool has this status, which may also be an expiry. */
export const isIn = (tool: ToolInstance, status: string) => [tool.status, expiryOf(tool)].includes(status)

/** The user's own tools, all at once, since their server can't look for an expiry. */
export async function myTools({ status, instanceNo }: { status?: string; instanceNo?: string } = {}) {
  const all = await allRows(paging => getToolInstanceListMe({ ...paging, instanceNo }))
  const found = status ? all.filter(tool => isIn(tool, status)) : all
  return { list: found, total: found.length }
}
