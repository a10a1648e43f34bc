import { get, post, type Page } from './operation'

/** One of an organisation's departments. Callers build the tree. */
export interface Department {
  id: number
  name: string
  /** Missing for one at the top. */
  parentId?: number
  /** The address of its icon. */
  url?: string
  totalNumber: number
}

export interface Employee {
  id: number
  userId: number
  name: string
  phone: string
  workNo: string
  /** The address of the picture. */
  avator: string
  deptId: number
  deptName: string
}

interface EmployeeQuery {
  orgId: number
  /** -1 for people without a department. */
  deptId?: number
  /** True: only those who still work here. */
  workStatus?: boolean
  name?: string
  phone?: string
  workNo?: string
  pageNum: number
  pageSize: number
}

export interface StationWorker {
  id: number
  accountName: string
  accountPhone: string
}

/** The hint that there is an AI agent for this category of organisations. */
interface AgentReminder {
  categoryId: number
  /** 2: the hint shows in the app. */
  terminal: 2
}

export const getOrgDeptList = get<{ orgId: number }, Department[]>('api/org/v1/department')
export const getEmployeeList = get<EmployeeQuery, Page<Employee>>('api/org/v1/employee')
/** The people whom a station can send out. The `groupId` is one of `dispatchGroups`. */
export const getServiceStationEmployeeList = get<
  { franchiseeId: number; groupId: number; pageNum: number; pageSize: number },
  Page<StationWorker>
>('api/4s/v1/app/factory/workOrder/qry-user-by-role')

/** Keeps the menus that the user wants on the home page, in this order. @open the parameters */
export const saveMenuOrder = post<{ codes: string[] }>('api/org/v1/account/menu/seq')

/** Signs the user in at the platform of the AI agents. */
export const getAiTocen = get<void, { data: { token: string } }>('api/pub/v1/ai/auth/token')

/** The groups that a user belongs to. The AI assistant is offered to some of them. */
export const queryRoleGroup = get<{ userId: number }, { groupId: number }[] | undefined>(
  'api/org/v1/group/get-current-group',
)

/** Whether the user has asked not to see the hint again. */
export const queryAgentNoRemind = get<AgentReminder, boolean>('api/org/v1/agent-no-remind/query')
export const saveAgentNoRemind = post<AgentReminder>('api/org/v1/agent-no-remind/save')

/** The permission to store one file, under a name that the server has chosen, in the object storage. */
export interface UploadPolicy {
  /** Without a scheme: it is HTTPS. The local back-end names its whole address. */
  cosHost: string
  cosKey: string
  policy: string
  qSignAlgorithm: string
  qAk: string
  qKeyTime: string
  qSignature: string
  securityToken?: string
}
export const getPolicy = get<{ ext: string }, { data: UploadPolicy }>('api/dms/mgt/v1/gen/post-policy')
