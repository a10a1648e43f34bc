import type { Employee } from '@/api/common'
import type { TaskPerson } from '@/api/task'

/** Somebody in a role of a task, as the employee picker knows them. */
export type Person = Pick<Employee, 'id' | 'name' | 'avator'> & Partial<Pick<Employee, 'deptId' | 'deptName'>>

export const personOf = ({ leaderUserId, leaderUserName, leaderUserUrl = '' }: TaskPerson): Person => ({
  id: leaderUserId,
  name: leaderUserName,
  avator: leaderUserUrl,
})

export const taskPersonOf = ({ id, name, avator }: Person): TaskPerson => ({
  leaderUserId: id,
  leaderUserName: name,
  leaderUserUrl: avator,
})

/** One field of several people, joined as the server wants it. */
export const joined = (people: readonly Person[], field: keyof Person) =>
  people.map(person => person[field]).join()
