/*
 * Gives useEnd a check that holds once the task no longer lists the application as pending; an
 * undefined list counts as empty, so as decided.
 */
import { getTaskDetail } from '@/api/task'
import { useEnd } from '@/kit/form/useEnd'

export const useDecided = (projectId: string, imId: number) =>
  useEnd(async () => {
    const { approvalPendingIms = [] } = await getTaskDetail({ projectId })
    return !approvalPendingIms.some(one => one.imId === imId)
  })
