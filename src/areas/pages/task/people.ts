import type { Employee } from '@/api/common'
import type { TaskPerson } from '@/api/task'

/** A person in a role of a task, with the fields of the employee picker. */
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

/** A field of several people, joined as the server expects it. */
export const joined = (people: readonly Person[], field: keyof Person) =>
  people.map(person => person[field]).join()
