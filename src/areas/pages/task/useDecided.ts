import { getTaskDetail } from '@/api/task'
import { useEnd } from '@/kit/form/useEnd'

/** Whether an application has been decided. */
export const useDecided = (projectId: string, imId: number) =>
  useEnd(async () => {
    const { approvalPendingIms = [] } = await getTaskDetail({ projectId })
    return !approvalPendingIms.some(one => one.imId === imId)
  })
