import { getTaskDetail } from '@/api/task'
import { useEnd } from '@/kit/form/useEnd'

/** Whether somebody else has decided an application while its user was writing. */
export const useDecided = (projectId: string, imId: number) =>
  useEnd(async () => {
    const { approvalPendingIms = [] } = await getTaskDetail({ projectId })
    return !approvalPendingIms.some(one => one.imId === imId)
  })
