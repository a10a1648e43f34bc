import { bundleId } from '@/config'
import type { ScSignUpResponse } from './clockIn'
import type { TagRequest } from './digitalMarketing/leads'
import type { PinPurpose, TokenAnswer } from './login'
import type { FleetDay, OfflineFleetRow } from './marketing/electrification'
import { portal, type ReportParams } from './marketing/energyCalculation'
import type { TodoItem } from './office/myTodo'
import type { TripPlan } from './office/trip'
import { del, get, look, ok200, post, put, type Page } from './operation'
import type { AllocationRequest } from './serviceStation/checkOrder'
import type { MatterForm } from './serviceStation/employeeManage'
import type { HandoverForm, HandoverOrder } from './toolManagement/orders'
import { paged, root, tool, type ListQuery } from './toolManagement/service'
import type { ToolInstance } from './toolManagement/tools'

// The servers offer these operations too, and they were agreed on for this app. No page calls one yet, and the local
// back-end has no handler for them. Whoever needs one moves it beside its relatives.

type ById = { id: number | string }
/** The company has yet to tell which fields these are. An answer of which it has told nothing is `unknown`. */
type Untold = Record<string, unknown>

// Sign-in

/** Sends a PIN by text message, without the slide puzzle that `appSendPin` asks for. */
export const postOauthCaptcha = post<{
  phone: string
  nationCode: string
  length: 4
  type: PinPurpose
}>('api/auth/uaa/oauth/cv/captcha', { login: false })
/** Answers with the token at once, where other sign-ins let the user choose an organisation first. */
export const postOauthLogin = post<Untold, TokenAnswer>('api/auth/uaa/oauth/login', {
  login: false,
  form: true,
  always: { bundleId: bundleId() },
})

// A station's work

const returns = '/api/4s/v1/mgt/factory/asset/borrow-return/return'
/** Decides on the return of borrowed parts. */
export const approveReturnOrder = post<Untold>(`${returns}/approve`)
export const deleteReturnOrder = del<ById>(`${returns}/delete/{id}`)
/** Gives one check of a truck to a station, as `sureBatchCheckOrder` gives several. */
export const sureCheckOrder = post<AllocationRequest>('api/qa/v1/market/storage/task/distribute', ok200)
/** The address at which a stored file can be viewed. */
export const common_view_file = look<{ fileName: string }, { data?: string }>(
  'api/4s/app/v1/common_view_file',
)
export const updateWorkMatter = post<MatterForm & ById, boolean>('api/4s/app/shop/sc_matters/update')

// Tools, and their handover from one keeper to the next

export const getToolInstanceList = get<ListQuery, Page<ToolInstance>>(`${root}/tool-instances`, paged)
export const getHandoverOrders = get<ListQuery, Page<HandoverOrder>>(`${root}/handover/orders`, paged)
export const createHandoverOrder = post<HandoverForm, number>(`${root}/handover/orders`, tool)

// Trucks that leave the plant for their buyers

const leaving = 'api/dms/app/v1/truck-leave'
/** Sets the way in which a truck's delivery is signed for. */
export const signWay = post<Untold>(`${leaving}/sign-way`)
export const getOrderByVinList = look<Untold, unknown>(`${leaving}/get-order-by-vin-list`)
// The check of one truck against its certificate, as `batchCertCheck` and `batchCertcheckQuery` have it for several
export const postIsTruckChecked = post<Untold>(`${leaving}/certcheck`)
export const getIsTruckChecked = get<Untold, unknown>(`${leaving}/certcheck_query`)
// A release is the record of a truck's dispatch
export const addRelease = post<Untold>(`${leaving}/add-release`)
export const batchAddRelease = post<Untold>(`${leaving}/batch-add-release`)
export const cancelRelease = post<Untold>(`${leaving}/cancel-release`)
export const queryTodayDeliverCount = get<void, unknown>(`${leaving}/query-today-deliver-count`)
/** The name of the operator, which a delivery has as its `menderName`. */
export const getMender = get<void, unknown>(`${leaving}/get-mender`)

// Contracts and approvals

/** Gives the insurance and Beidou registrations of a contract to another key-account manager. */
export const changeResponsible = put<ById & Untold>(
  'api/dms/app/v1/contract-insurance/change-responsible/{id}',
)
/** An approval that `auditPass` and `auditReject` decide. */
export const getAuditOld = get<ById, unknown>('api/workflow/v1/audit/{id}')

// Leads

const leads = 'api/dmcrm/app/v1'
/** Saves the tags of a lead alone. The pages send them with a follow-up. */
export const postSaveLabel = post<TagRequest>(`${leads}/tags/save`)
/** Moves a lead to another stage. What `status` and `type` stand for is still to be asked. */
export const updateCustomerStage = put<{ clueId: string; status: number; type: number }>(
  `${leads}/sale-consultant/update-customer-stage?clueId={clueId}&status={status}&type={type}`,
)
export const regionalLeadPoolFilterOptions = get<
  void,
  Record<'responsibleList' | 'sourceList' | 'companyList' | 'provinceList', unknown[]>
>(`${leads}/regional-lead-pool/filter-options`, { anyWrapping: true })
/** The sales materials that are marked as new. */
export const getLatestMaterialIds = get<void, unknown>(`${leads}/material/getLatestMaterial3`, ok200)

// Electric trucks

/** The trucks without a signal on one day, by fleet, as `getOfflineList` has them for a week. */
export const getOfflineCar = get<FleetDay, OfflineFleetRow[]>(
  'api/electric/v1/fleet-business/offline-vehicle-daily-detail',
)
/** The addresses of a calculation's report. */
export const getSolutionDownloadUrl = get<ReportParams, [slides: string, pdf: string]>(
  'api/driving/v1/portal/tcoec/downloadSolutionPpt',
)

// To-dos, and the clock-ins and plans of business trips

const todos = 'api/msg/v1/extend/pending'
export const myTodoAdd = post<Partial<TodoItem>>(`${todos}/add`)
export const myTodoDone = post<Partial<TodoItem>>(`${todos}/done`)
export const myTodoTransfer = post<Partial<TodoItem>>(`${todos}/transfer`)
export const myTodoAbandon = put<Partial<TodoItem>>(`${todos}/abandon`)
const trips = 'api/location/v1/tenant/app'
/** Today's clock-ins. */
export const getTripSignInfo = get<Untold, ScSignUpResponse[]>(
  `${trips}/sc-calendar/today-sign-up-list`,
  ok200,
)
export const getTripSignUplist = get<Untold, ScSignUpResponse[]>(`${trips}/sc-calendar/sign-up-list`, ok200)
export const getTripPlanList = get<Untold, TripPlan[]>(`${trips}/sc-work-plan/list`, ok200)

// Of these, only the addresses are agreed on. What their names promise, the pages do by other operations.

const borrowing = '/api/4s/v1/mgt/factory/asset/borrow-return'
export const createBorrowOrder = post<Untold>(`${borrowing}/borrow/create`)
export const updateBorrowOrder = put<Untold>(`${borrowing}/borrow/update`)
export const cancelBorrowOrder = put<ById>(`${borrowing}/borrow/cancel/{id}`)
export const approveBorrowOrder = post<Untold>(`${borrowing}/borrow/approve`)
export const returnBorrowOrder = post<Untold>(`${borrowing}/borrow/return`)
export const getMyStorehouse = get<Untold, unknown>(`${borrowing}/borrow/my/storehouse`)
export const queryMaterialStore = look<Untold, unknown>(`${borrowing}/borrow/query/material/store`)
export const inventoryReturnSimple = post<Untold>(`${borrowing}/manage/inventory/return-simple`)
export const createReturnOrder = post<Untold>(`${returns}/create`)
export const updateReturnOrder = put<Untold>(`${returns}/update`)
const checks = 'api/qa/v1/market/storage/task'
export const abnormalCheck = post<Untold>(`${checks}/abnormalCheck`, ok200)
export const unSureCheckOrder = post<Untold>(`${checks}/undistribute`, ok200)
const truck = 'api/4s/v1/app/truck'
export const batchAllocation = post<Untold>(`${truck}/market/storage/task/batchDistribute`, ok200)
export const addWorkOrder = post<Untold>(`${truck}/market/storage/task/app-add-work-order`, ok200)
export const workOrderAdd = post<Untold>(`${truck}/work-order/add`, ok200)
export const workOrderConfirm = post<Untold>(`${truck}/work-order/confirm`, ok200)
export const keepOrderConfirm = post<ById>(`${truck}/s4-reminder/app/add/{id}`, ok200)
export const truckOrderDetail = get<Untold, unknown>('api/dms/app/v1/busi-order/by-id')
export const appResetPasswd = post<Untold>('api/auth/uaa/user/v1/auth/app-reset-passwd', { login: false })
export const saveFollowEightName = post<Untold>(`${leads}/follow-eight-name`)
export const postLeadDetailsEditClue = post<Untold>(`${leads}/lead-details/edit`)
export const getCustomerType = get<Untold, unknown>('api/valuate/v1/customer/query-customer-type')
export const getStoreSignage = get<void, unknown>(`${leads}/workbench/store-signage`)
export const getMySignage = get<void, unknown>(`${leads}/workbench/my-signage`)
export const getDailyFormation = get<Untold, unknown>('api/electric/v1/fleet-business/highlight-fleet')
export const updateMsgStatus = post<{ id: string }>('api/electric/v1/feishu/message/{id}')
const driving = 'api/driving/v1/portal'
export const previewSolution = get<Untold, unknown>(`${driving}/tcoec/previewSolution`, portal)
export const predictionResultGet = get<Untold, unknown>(`${driving}/ecp/result`, portal)
export const replenishmentResultGet = look<Untold, unknown>(`${driving}/erpp/result`, portal)
export const roadFileInfoGet = get<Untold, unknown>(`${driving}/gpx/filterByInflection`, portal)
