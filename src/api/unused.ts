import type { TagRequest } from './digitalMarketing/leads'
import type { TokenAnswer } from './login'
import type { FleetDay, FleetWeek, OfflineFleetRow, WeeklyFleetRow } from './marketing/electrification'
import { portal, type Pair, type ReportParams } from './marketing/energyCalculation'
import type { TodoItem } from './office/myTodo'
import type { ScSignUpResponse } from './clockIn'
import type { TripPlan } from './office/trip'
import { del, get, ok200, post, put, type Page } from './operation'
import type { AllocationRequest } from './serviceStation/checkOrder'
import type { MatterForm } from './serviceStation/employeeManage'
import type { HandoverForm, HandoverOrder } from './toolManagement/orders'
import { paged, root, tool, type ListQuery } from './toolManagement/service'
import type { ToolInstance } from './toolManagement/tools'

// The servers offer these operations too, and they were agreed on for this app. No page calls one yet, and the local
// back-end has no handler for them. Whoever needs one moves it beside its relatives.

type ById = { id: number }

// Sign-in
const open = { login: false }
export const postOauthCaptcha = post<object>('api/auth/uaa/oauth/cv/captcha', open)
export const postOauthLogin = post<object, TokenAnswer>('api/auth/uaa/oauth/login', { ...open, form: true })
export const appResetPasswd = post<object>('api/auth/uaa/user/v1/auth/app-reset-passwd', open)

// Borrowed and returned parts
const borrowing = '/api/4s/v1/mgt/factory/asset/borrow-return'
export const createBorrowOrder = post<object>(`${borrowing}/borrow/create`)
export const updateBorrowOrder = put<object>(`${borrowing}/borrow/update`)
export const cancelBorrowOrder = put<ById>(`${borrowing}/borrow/cancel/{id}`)
export const approveBorrowOrder = post<object>(`${borrowing}/borrow/approve`)
export const returnBorrowOrder = post<object>(`${borrowing}/borrow/return`)
export const getMyStorehouse = get<object>(`${borrowing}/borrow/my/storehouse`)
export const queryMaterialStore = post<object>(`${borrowing}/borrow/query/material/store`)
export const inventoryReturnSimple = post<object>(`${borrowing}/manage/inventory/return-simple`)
export const createReturnOrder = post<object>(`${borrowing}/return/create`)
export const updateReturnOrder = put<object>(`${borrowing}/return/update`)
export const deleteReturnOrder = del<ById>(`${borrowing}/return/delete/{id}`)
export const approveReturnOrder = post<object>(`${borrowing}/return/approve`)

// Checks of stored trucks
const checks = 'api/qa/v1/market/storage/task'
const truck = 'api/4s/v1/app/truck'
export const abnormalCheck = post<object>(`${checks}/abnormalCheck`, ok200)
export const sureCheckOrder = post<AllocationRequest>(`${checks}/distribute`, ok200)
export const unSureCheckOrder = post<object>(`${checks}/undistribute`, ok200)
export const batchAllocation = post<object>(`${truck}/market/storage/task/batchDistribute`, ok200)
export const addWorkOrder = post<object>(`${truck}/market/storage/task/app-add-work-order`, ok200)
export const workOrderAdd = post<object>(`${truck}/work-order/add`, ok200)
export const workOrderConfirm = post<object>(`${truck}/work-order/confirm`, ok200)
export const keepOrderConfirm = post<ById>(`${truck}/s4-reminder/app/add/{id}`, ok200)

// Tools
export const getToolInstanceList = get<ListQuery, Page<ToolInstance>>(`${root}/tool-instances`, paged)
export const getHandoverOrders = get<ListQuery, Page<HandoverOrder>>(`${root}/handover/orders`, paged)
export const createHandoverOrder = post<HandoverForm, number>(`${root}/handover/orders`, tool)

// The rest of a station's work
export const common_view_file = post<{ fileName: string }, { data?: string }>(
  'api/4s/app/v1/common_view_file',
)
export const updateWorkMatter = post<MatterForm & { id: number | string }, boolean>(
  'api/4s/app/shop/sc_matters/update',
)

// Deliveries
const leaving = 'api/dms/app/v1/truck-leave'
export const signWay = post<object, unknown>(`${leaving}/sign-way`)
export const getOrderByVinList = post<object, unknown>(`${leaving}/get-order-by-vin-list`)
export const postIsTruckChecked = post<object, unknown>(`${leaving}/certcheck`)
export const getIsTruckChecked = get<object, unknown>(`${leaving}/certcheck_query`)
export const addRelease = post<object, unknown>(`${leaving}/add-release`)
export const batchAddRelease = post<object, unknown>(`${leaving}/batch-add-release`)
export const cancelRelease = post<object, unknown>(`${leaving}/cancel-release`)
export const queryTodayDeliverCount = get<void, unknown>(`${leaving}/query-today-deliver-count`)
export const getMender = get<void, unknown>(`${leaving}/get-mender`)
export const truckOrderDetail = get<object, unknown>('api/dms/app/v1/busi-order/by-id')
export const getAuditOld = get<{ id: string | number }, unknown>('api/workflow/v1/audit/{id}')
export const changeResponsible = put<ById & { accountId: number }>(
  'api/dms/app/v1/contract-insurance/change-responsible/{id}',
)

// Leads
const leads = 'api/dmcrm/app/v1'
export const saveFollowEightName = post(`${leads}/follow-eight-name`)
export const postLeadDetailsEditClue = post(`${leads}/lead-details/edit`)
export const postSaveLabel = post<TagRequest>(`${leads}/tags/save`)
export const getCustomerType = get('api/valuate/v1/customer/query-customer-type')
export const updateCustomerStage = put<{ clueId: string; status: number; type: number }>(
  `${leads}/sale-consultant/update-customer-stage?clueId={clueId}&status={status}&type={type}`,
)
export const regionalLeadPoolFilterOptions = get<void, Record<string, unknown[]>>(
  `${leads}/regional-lead-pool/filter-options`,
)
export const getStoreSignage = get(`${leads}/workbench/store-signage`)
export const getMySignage = get(`${leads}/workbench/my-signage`)

export const getLatestMaterialIds = get<void, string[]>(`${leads}/material/getLatestMaterial3`, ok200)

// Electric fleets
const driving = 'api/driving/v1/portal'
export const getOfflineCar = get<FleetDay, OfflineFleetRow[]>(
  'api/electric/v1/fleet-business/offline-vehicle-daily-detail',
)
export const getDailyFormation = get<FleetWeek, WeeklyFleetRow[]>(
  'api/electric/v1/fleet-business/highlight-fleet',
)
export const updateMsgStatus = post<{ id: string }>('api/electric/v1/feishu/message/{id}')
export const getSolutionDownloadUrl = get<ReportParams, string[]>(`${driving}/tcoec/downloadSolutionPpt`)
export const previewSolution = get<Pair, unknown>(`${driving}/tcoec/previewSolution`, portal)
export const predictionResultGet = get<Pair, unknown>(`${driving}/ecp/result`, portal)
export const replenishmentResultGet = post<Pair, unknown>(`${driving}/erpp/result`, portal)
export const roadFileInfoGet = get<{ filePath: string; angleThreshold: 3 }, unknown>(
  `${driving}/gpx/filterByInflection`,
  portal,
)

// Everybody's desk
const todos = 'api/msg/v1/extend/pending'
export const myTodoAdd = post<Partial<TodoItem>>(`${todos}/add`)
export const myTodoDone = post<Partial<TodoItem>>(`${todos}/done`)
export const myTodoTransfer = post<Partial<TodoItem>>(`${todos}/transfer`)
export const myTodoAbandon = put<Partial<TodoItem>>(`${todos}/abandon`)
const trips = 'api/location/v1/tenant/app'
export const getTripSignInfo = get<void, ScSignUpResponse[]>(`${trips}/sc-calendar/today-sign-up-list`, ok200)
export const getTripSignUplist = get<{ busiId: number | string }, ScSignUpResponse[]>(
  `${trips}/sc-calendar/sign-up-list`,
  ok200,
)
export const getTripPlanList = get<{ planTime: string }, TripPlan[]>(`${trips}/sc-work-plan/list`, ok200)
