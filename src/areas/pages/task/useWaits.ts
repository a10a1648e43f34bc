import { ref } from 'vue'
import { getTaskDetail } from '@/api/task'
import { onRefusal } from '@/runtime/lifecycle'

/** Whether an application still waits for its decision. After a refusal, somebody else may have taken it. */
export function useWaits(projectId: string, imId: number) {
  const waits = ref(true)
  onRefusal(async () => {
    const task = await getTaskDetail({ projectId }).catch(() => undefined)
    if (task) waits.value = Boolean(task.approvalPendingIms?.some(one => one.imId === imId))
  })
  return waits
}
