/*
 * Keeps the editable form of a task and translates it from and to the server's shapes. `newForm`
 * gives the defaults, `formOf` lays a stored task over them, and `bodyOf` flattens the form into a
 * request body. In between, `choosePeople` and `removePerson` change the given form in place and
 * keep the departments in step with the people.
 */
import { mapValues, uniqBy } from 'es-toolkit'
import type { TaskBody, TaskRecord, TaskRole, Undertaker } from '@/api/task'
import { joined, personOf, type Person } from './people'

/** The roles of a task. With `isSingle`, a role has only one person. */
export const roles: { role: TaskRole; label: string; isSingle?: true; required?: true }[] = [
  { role: 'missionLeader', label: '任务下达人', isSingle: true, required: true },
  { role: 'supervisor', label: '督办人', isSingle: true, required: true },
  { role: 'mainOwner', label: '主责任人', required: true },
  { role: 'undertakeUser', label: '承办人' },
  { role: 'directOwner', label: '直接责任人' },
]

export const singleRoles = roles.filter(({ isSingle }) => isSingle).map(({ role }) => role)

interface TaskForm extends Pick<
  TaskBody,
  | 'parentId'
  | 'parentName'
  | 'projectName'
  | 'projectBelongName'
  | 'checkDate'
  | 'projectDesc'
  | 'projectStartDeptId'
  | 'projectStartDeptName'
  | 'projectSource'
  | 'confirmationDate'
  | 'subjectId'
  | 'weight'
> {
  people: Record<TaskRole, Person[]>
  /** The departments that carry the task out. `deptIds` and `deptNames` have the same order. */
  deptIds: string[]
  deptNames: string[]
}

/**
 * Each call makes new lists, so forms never share the ones that are changed in place.
 */
export const newForm = (parentId: string | number = '', parentName = ''): TaskForm => ({
  parentId,
  parentName,
  projectName: '',
  projectBelongName: '',
  checkDate: '',
  projectDesc: '',
  projectStartDeptId: '',
  projectStartDeptName: '',
  projectSource: '',
  confirmationDate: 0,
  subjectId: '',
  weight: 3,
  people: { missionLeader: [], supervisor: [], mainOwner: [], undertakeUser: [], directOwner: [] },
  deptIds: [],
  deptNames: [],
})

/** The form of a stored task. Whether its date has to be confirmed again is left to the user. */
export const formOf = (task: TaskRecord): TaskForm => ({
  ...newForm(task.parentId, task.parentName),
  projectName: task.projectName,
  projectBelongName: task.projectBelongName,
  checkDate: task.checkDate,
  projectDesc: task.projectDesc,
  projectStartDeptId: task.projectStartDept,
  projectStartDeptName: task.projectStartDeptName,
  projectSource: task.projectSource,
  subjectId: task.subjectId ?? '',
  weight: task.weight ?? 3,
  people: mapValues(newForm().people, (_, role) => (task[`${role}List`] ?? []).map(personOf)),
  deptNames: task.mainOwnerDeptAll?.split(',') ?? [],
})

/**
 * Both roles write to the same two lists, so the one chosen last decides the departments.
 */
const setsDepartments = (role: TaskRole) => role === 'mainOwner' || role === 'undertakeUser'

export function choosePeople(form: TaskForm, role: TaskRole, people: Person[]) {
  form.people[role] = people
  if (!setsDepartments(role)) return
  // Somebody without a department leaves an empty text, so that ids and names keep the same
  // positions.
  form.deptIds = people.map(({ deptId }) => String(deptId ?? ''))
  form.deptNames = people.map(({ deptName = '' }) => deptName)
}

/** Removes a person from a role, with his department. */
export function removePerson(form: TaskForm, role: TaskRole, { id, deptName }: Person) {
  form.people[role] = form.people[role].filter(one => one.id !== id)
  // Finds the first entry of that name, so colleagues from the same department keep theirs: from
  // 5, 6, 5 one 5 goes. Other roles, and people without a department name, leave the lists alone.
  const place = setsDepartments(role) && deptName ? form.deptNames.indexOf(deptName) : -1
  if (place < 0) return
  form.deptNames.splice(place, 1)
  form.deptIds.splice(place, 1)
}

/** The people who work for the main responsible ones. */
export const undertakersOf = (found: Undertaker[]) => ({
  undertakeUser: uniqBy(found, ({ id }) => id).map(({ userUrl, avator = '', ...person }): Person => ({
    ...person,
    avator: userUrl ?? avator,
  })),
})

/**
 * Each role becomes four fields, such as `mainOwner`, `mainOwnerId`, `mainOwnerName` and
 * `mainOwnerUrl`.
 */
export function bodyOf({ people, deptIds, deptNames, ...fields }: TaskForm): TaskBody {
  const inRoles = roles.map(({ role }) => {
    // Empty for a role without people, which makes the list below `['']` and not `[]`.
    const ids = joined(people[role], 'id')
    return {
      [role]: ids.split(','),
      [`${role}Id`]: ids,
      [`${role}Name`]: joined(people[role], 'name'),
      [`${role}Url`]: joined(people[role], 'avator'),
    }
  })
  // Later sources win over earlier ones. The starting department goes out under two names, of
  // which `formOf` reads `projectStartDept` back.
  return Object.assign({}, ...inRoles, fields, {
    mainOwnerDeptIds: deptIds.join(),
    mainOwnerDeptNames: deptNames.join(),
    projectStartDept: fields.projectStartDeptId,
    meetingId: '',
    needTodo: false,
    needEmail: false,
  })
}
