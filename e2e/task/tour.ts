/*
 * Gives the task pages their examples, all with the same task, found when the query is called.
 */
import { getMyTaskList, getTaskDetail } from '@/api/task'
import { cast, type Ask } from '@e2e/support'
import { tour } from '@e2e/tour/examples'

async function aTask(ask: Ask) {
  const { list } = await ask(getMyTaskList, { pageNum: '1', pageSize: '1', type: 'MY_DIRECT' })
  const { projectId } = list![0]
  // The page gets the whole detail as JSON text among its parameters, beside the id.
  return { projectId, approveInfo: JSON.stringify(await ask(getTaskDetail, { projectId })) }
}

export default tour('/pages/task', cast.serviceAdvisor, {
  taskList: { query: { type: 'MY_DIRECT', status: '分配给我的' } },
  taskDetail: { query: aTask },
  applyChange: { query: aTask },
  confirmCheckDate: { query: aTask },
})
