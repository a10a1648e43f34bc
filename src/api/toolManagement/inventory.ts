import { get, post, put, type Page } from '@/api/operation'
import type { Check } from '@/utils/checks'
import { isEmpty } from '@/utils/form'
import { paged, root, tool, type ById, type ListQuery } from './service'

/** New tasks hold these texts, older ones codes. */
export const inventoryTypes = ['季度盘点', '年度盘点', '专项盘点']
export const dispatchModes = ['手动', '自动']
export const responsibilityTypes = ['人为', '非人为']

export interface InventoryPlan {
  inventoryType: string
  dispatchMode: string
  stationIds: number[]
  /** Each keeper gets one sub task. */
  keeperList: { name: string; employeeNo: string; stationId: number }[]
  mainKeeperName: string
  /** Each station takes part, but not necessarily each of its engineers. */
  allStationFlag: boolean
  planStartDate: string
  planEndDate: string
  remark: string
}

export const planChecks = (
  plan: Pick<InventoryPlan, 'stationIds' | 'mainKeeperName' | 'planStartDate' | 'planEndDate'>,
): Check[] => [
  [!plan.stationIds.length, '请选择盘点范围及子任务负责人'],
  [isEmpty(plan.mainKeeperName), '请填写盘点负责人'],
  [plan.planEndDate < plan.planStartDate, '结束日期不能早于开始日期'],
]

export interface InventoryMainTask extends Omit<InventoryPlan, 'stationIds' | 'keeperList' | 'remark'> {
  id: number
  taskNo: string
  stationNames: string[]
  completedSubTasks: number
  totalSubTasks: number
  unclosedDiffCount: number
  status: 'CREATED' | 'PENDING' | 'RUNNING' | 'COMPLETED' | 'ABANDONED'
}

/** What an engineer says of one tool. Liability and explanation belong to an abnormal one. */
export interface CountedLine {
  instanceNo: string
  toolName: string
  physicalStatus: '正常' | '异常'
  responsibilityType?: string
  abnormalDesc?: string
  photoUrls: string[]
}

export interface InventoryLine extends Partial<CountedLine> {
  instanceNo: string
  toolName: string
  materialCode: string
  diffNo?: string
}

export type DiffClosure = 'NO_DIFF' | 'PENDING' | 'PROCESSING' | 'CLOSED'

/** One keeper's count. */
export interface InventorySubTask {
  id: number
  subTaskNo: string
  mainTaskNo: string
  inventoryType: string
  /** @extra Until when it is to be counted. */
  planEndDate?: string
  keeperName: string
  employeeNo: string
  stationCode: string
  stationName: string
  status: 'PENDING' | 'IN_REVIEW' | 'REJECTED' | 'COMPLETED' | 'ABANDONED'
  statusDesc?: string
  approvalStatus?: string
  auditFlowId?: number
  createTime: string
  submitTime?: string
  checkedCount: number
  totalToolCount: number
  diffCount: number
  unclosedDiffCount: number
  diffClosureStatus: DiffClosure
  /** Not in lists. */
  items?: InventoryLine[]
}

export const isOpenForCounting = ({ status }: Pick<InventorySubTask, 'status'>) =>
  status === 'PENDING' || status === 'REJECTED'

/** All that keeps a count from being submitted, line by line. */
export const countComplaints = (lines: CountedLine[]) =>
  lines.flatMap(({ physicalStatus, photoUrls, responsibilityType = '', abnormalDesc = '' }, index) => {
    const isAbnormal = physicalStatus === '异常'
    return [
      !photoUrls.length && `项工具未上传${isAbnormal ? '异常' : '实物'}照片`,
      isAbnormal && !responsibilityTypes.includes(responsibilityType) && '个差异项未选择责任类型',
      isAbnormal && !abnormalDesc.trim() && '个差异项未填写异常说明',
    ].flatMap(complaint => (complaint ? `第 ${index + 1} ${complaint}` : []))
  })

const mainTasks = `${root}/inventory/main-tasks`
const subTasks = `${root}/inventory/sub-tasks`

/** @open the parameters except `page` and `size` */
export const getInventoryMainTasks = get<ListQuery, Page<InventoryMainTask>>(mainTasks, paged)
export const createInventoryMainTask = post<InventoryPlan, InventoryMainTask | undefined>(mainTasks, tool)
export const dispatchInventoryTask = put<ById>(`${mainTasks}/{id}/dispatch`, tool)

/** An engineer gets his own only. @open the parameter that names the main task */
export const getInventorySubTasks = get<
  ListQuery & { mainTaskId?: number; subTaskNo?: string; diffClosureStatus?: string },
  Page<InventorySubTask>
>(subTasks, paged)
/** These two also take the sub task's number for its id. */
export const getInventorySubTaskDetail = get<ById, InventorySubTask>(`${subTasks}/{id}`, tool)
export const submitInventorySubTask = put<ById & { items: CountedLine[] }>(`${subTasks}/{id}/submit`, tool)
