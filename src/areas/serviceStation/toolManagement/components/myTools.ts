import { expiryOf, getToolInstanceListMe, type ToolInstance } from '@/api/toolManagement/tools'

/** Whether a tool has this status, which may also be an expiry. */
export const isIn = (tool: ToolInstance, status: string) => [tool.status, expiryOf(tool)].includes(status)

/** The user's own tools, all at once, since their server can't look for an expiry. */
export async function myTools({ status, instanceNo }: { status?: string; instanceNo?: string } = {}) {
  const { list } = await getToolInstanceListMe({ pageNum: 1, pageSize: 1000, instanceNo })
  const found = status ? list.filter(tool => isIn(tool, status)) : list
  return { list: found, total: found.length }
}
