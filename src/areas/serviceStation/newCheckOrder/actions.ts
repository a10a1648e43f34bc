import {
  checkCategories,
  checkCodes as codes,
  checkStatus,
  dispatchStatuses,
  isOutbound,
  proofStatuses,
  type CheckTask,
} from '@/api/serviceStation/checkOrder'
import { isXunJian, type Side } from './const'

const { toAllocate, toDispatch, dispatched, rejected, abnormalRejected, repairDispatched } = checkStatus

export interface Viewer {
  orgExtId?: number
  phone?: string
  hasMenu: (code: string) => boolean
}

export type Action =
  | 'cancelAllocation'
  | 'allocate'
  | 'abnormal'
  | 'reassign'
  | 'dispatch'
  | 'dispatchToStation'
  | 'open'
  | 'prove'
  | 'call'
  | 'withdraw'

/** The actions that don't bring a task to its next step. */
export const sideActions: Action[] = ['cancelAllocation', 'abnormal', 'reassign', 'call', 'withdraw']

/** Whether the factory gives a task of this category to stations. */
export const goesToStation = ({ busiCategory }: CheckTask, side: Side) =>
  busiCategory === checkCategories.preDelivery || isXunJian(busiCategory, side)

const isDoneByFactory = ({ busiCategory }: CheckTask) =>
  isOutbound(busiCategory) || busiCategory === checkCategories.factoryPatrol

/** The buttons of a row, in their order. */
export function actionsOf(task: CheckTask, side: Side, { orgExtId, phone, hasMenu }: Viewer) {
  const isIn = (...statuses: number[]) => statuses.includes(task.status)
  const isMine = Boolean(phone) && task.examinerTel === phone
  const toStart = isMine && task.isStart === 0
  const toProve = isMine && task.isStart === 1
  const reassigns = isIn(dispatched, repairDispatched) && task.isStart !== 1
  const isOwn = orgExtId === task.customerId && isDoneByFactory(task)
  const allocates = hasMenu(codes.allocate) && goesToStation(task, side)

  const buttons: Record<Side, [Action, text: string, isShown: unknown][]> = {
    factory: [
      ['cancelAllocation', '取消分配', allocates && isIn(...dispatchStatuses)],
      ['allocate', '分配站', allocates && isIn(toAllocate)],
      ['abnormal', '异常完工', isOwn && isIn(dispatched, abnormalRejected) && hasMenu(codes.factoryAbnormal)],
      ['reassign', '改派', isOwn && reassigns && hasMenu(codes.factoryDispatch)],
      ['dispatch', '派工', isOwn && isIn(...dispatchStatuses) && hasMenu(codes.factoryDispatch)],
      ['open', '开始检查', isOwn && isIn(dispatched, abnormalRejected) && toStart],
      ['prove', '上传证明', isOwn && isIn(dispatched, rejected, abnormalRejected) && toProve],
      ['call', '联系他', isOwn && task.accountManagerTel],
      ['withdraw', '撤回', isOwn && task.withdrawFlag && hasMenu(codes.withdraw)],
      [
        'dispatchToStation',
        '派工',
        task.busiCategory === checkCategories.patrol && isIn(toDispatch) && hasMenu(codes.dispatchToStation),
      ],
    ],
    station: [
      [
        'abnormal',
        '异常完工',
        isIn(dispatched, repairDispatched, abnormalRejected) &&
          goesToStation(task, side) &&
          hasMenu(codes.stationAbnormal),
      ],
      ['reassign', '维修改派', reassigns && hasMenu(codes.reassign)],
      ['dispatch', '维修派工', isIn(...dispatchStatuses)],
      ['open', '开始维修检查', isIn(dispatched, repairDispatched, abnormalRejected) && toStart],
      ['prove', '上传维修证明', isIn(...proofStatuses) && toProve],
      ['call', '联系他', true],
    ],
  }
  return buttons[side].filter(([, , isShown]) => isShown).map(([action, text]) => ({ action, text }))
}
