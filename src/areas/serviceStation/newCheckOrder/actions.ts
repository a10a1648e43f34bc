import { checkCodes as codes, type CheckTask } from '@/api/serviceStation/checkOrder'
import { isXunJian, type Side } from './const'

export interface Viewer {
  orgExtId?: number | string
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

/** They don't bring a task to its next step. */
export const sideActions: Action[] = ['cancelAllocation', 'abnormal', 'reassign', 'call', 'withdraw']

/** The categories that the factory gives to stations. */
export const goesToStation = ({ busiCategory }: CheckTask, side: Side) =>
  busiCategory === 2 || isXunJian(busiCategory, side)

/** The buttons of a row, in their order. */
export function actionsOf(task: CheckTask, side: Side, { orgExtId, phone, hasMenu }: Viewer) {
  const isIn = (...statuses: number[]) => statuses.includes(task.status)
  const isMine = Boolean(phone) && task.examinerTel === phone
  const [toStart, toProve] = [isMine && task.isStart === 0, isMine && task.isStart === 1]
  const isOwn = String(orgExtId) === String(task.customerId) && [1, 3, 7].includes(task.busiCategory)
  const allocates = hasMenu(codes.allocate) && goesToStation(task, side)

  const buttons: Record<Side, [Action, text: string, isShown: unknown][]> = {
    factory: [
      ['cancelAllocation', '取消分配', allocates && isIn(0, 1)],
      ['allocate', '分配站', allocates && isIn(10)],
      ['abnormal', '异常完工', isOwn && isIn(2, 12) && hasMenu(codes.factoryAbnormal)],
      ['reassign', '改派', isOwn && isIn(2) && task.isStart !== 1 && hasMenu(codes.factoryDispatch)],
      ['dispatch', '派工', isOwn && isIn(0) && hasMenu(codes.factoryDispatch)],
      ['open', '开始检查', isOwn && isIn(2, 12) && toStart],
      ['prove', '上传证明', isOwn && isIn(2, 11, 12) && toProve],
      ['call', '联系他', isOwn && task.accountManagerTel],
      ['withdraw', '撤回', isOwn && task.withdrawFlag && hasMenu(codes.withdraw)],
      ['dispatchToStation', '派工', task.busiCategory === 4 && isIn(0) && hasMenu(codes.dispatchToStation)],
    ],
    station: [
      [
        'abnormal',
        '异常完工',
        isIn(2, 13, 12) && goesToStation(task, side) && hasMenu(codes.stationAbnormal),
      ],
      ['reassign', '维修改派', isIn(2, 13) && task.isStart !== 1 && hasMenu(codes.reassign)],
      ['dispatch', '维修派工', isIn(0, 1)],
      ['open', '开始维修检查', isIn(2, 13, 12) && toStart],
      ['prove', '上传维修证明', isIn(11, 2, 13, 12) && toProve],
      ['call', '联系他', true],
    ],
  }
  return buttons[side].filter(([, , isShown]) => isShown).map(([action, text]) => ({ action, text }))
}
