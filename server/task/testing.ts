import { mapValues } from 'es-toolkit'
import type { TaskBody } from '@/api/task'
import { bodyOf, newForm } from '@/areas/pages/task/taskForm'

/** The data that the form of a complete task sends. */
export function bodyWith(
  people: Record<'missionLeader' | 'supervisor' | 'mainOwner', { id: number; name: string }>,
  changes: Partial<TaskBody>,
): TaskBody {
  const form = newForm()
  Object.assign(
    form.people,
    mapValues(people, ({ id, name }) => [{ id, name, avator: '' }]),
  )
  return {
    ...bodyOf(form),
    projectBelongName: '重点工作',
    projectStartDeptName: '服务部',
    projectDesc: '逐一回访',
    checkDate: '2099-01-31',
    ...changes,
  }
}
