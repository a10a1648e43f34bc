import { checksOfCard, type Check } from '@/utils/checks'
import { isEmpty } from '@/utils/form'
import {
  checkStatus,
  isOutbound,
  repair,
  type CheckTaskDetail,
  type CheckUsage,
  type IssueRecord,
} from './checkOrder'

// What a check's result must hold, for the forms and the back-end alike.

/** On the phone, an item also knows how many of its photos are still on their way. */
export type Finding = IssueRecord & { uploading?: { issuePhotos?: number; dealPhotos?: number } }

/** Whether the repair takes a service order. All such repairs of one check have to be of one kind. */
const needsOrder = ({ qualified, isHandle }: IssueRecord) =>
  qualified === 0 && (isHandle === repair.byStation || isHandle === repair.byOwnOrder)
const hasRepairType = ({ isHandle }: IssueRecord) =>
  typeof isHandle === 'number' && Object.values(repair).includes(isHandle)

const photoRows = { issuePhotos: '检查证明照片', dealPhotos: '维修完成证明照片' }

/** The title of an item's card is its number and its name. */
const checksOfItem = ({ problemPart }: IssueRecord, index: number, checks: Check[]) =>
  checksOfCard(`${index + 1}${problemPart}`, checks)

/** For an examiner's proof. The task's check items come first among the `findings`. */
export function proofChecks(
  findings: Finding[],
  task: Pick<CheckTaskDetail, 'busiCategory' | 'deliveryCheckFlag' | 'issueRecords'>,
  atStation: boolean,
): Check[] {
  const checkItems = task.issueRecords.length
  const orders = new Set<unknown>()
  return findings.flatMap((item, position): Check[] => {
    const isCheckItem = position < checkItems
    const index = isCheckItem ? position : position - checkItems
    const { qualified, isHandle, uploading = {} } = item
    const lacks = (list: keyof typeof uploading) => !item[list].length && !uploading[list]
    const name = `${isCheckItem ? '' : '其他的'}第${index + 1}项`
    const unsent = (list: keyof typeof photoRows, kind: string): Check => [
      uploading[list],
      `${name}第${item[list].length + 1}张${kind}图片未上传成功，请稍等或删除重新上传`,
      photoRows[list],
    ]
    const noProof: Check = [lacks('issuePhotos'), '请上传检查证明照片']
    if (needsOrder(item)) orders.add(isHandle)
    if (qualified === 1) return checksOfItem(item, index, [noProof, unsent('issuePhotos', '检查证明')])
    return checksOfItem(item, index, [
      [qualified !== 0, '请选择合格与不合格', '检查结果'],
      [!hasRepairType(item) && !isOutbound(task.busiCategory), '请选择维修类型'],
      [isEmpty(item.problemDesc), '请填写问题描述'],
      noProof,
      [atStation && isEmpty(item.repairDesc), '请输入维修描述'],
      [
        (isHandle === repair.onTheSpot || task.deliveryCheckFlag === 1) && lacks('dealPhotos'),
        '请上传维修完成证明照片',
      ],
      [orders.size > 1, '不能同时选择服务站维修和自行报单维修', '维修类型'],
      unsent('dealPhotos', '维修完成'),
      unsent('issuePhotos', '检查证明'),
    ])
  })
}

type Result = Pick<CheckTaskDetail, 'status' | 'issueRecords'>

/**
 * Whether the user has to choose a station for a repair that an outbound check has found necessary. None is chosen after a
 * rejection, or when the truck is already at a station for the repair.
 */
export const needsStation = ({ status, issueRecords }: Result) =>
  status !== checkStatus.rejected && status !== checkStatus.repairDispatched && issueRecords.some(needsOrder)

/** The same for a quality check, where a station has to be chosen after a rejection, too. */
export const leavesRepair = ({ status, issueRecords }: Result) =>
  status !== checkStatus.repairDispatched &&
  issueRecords.some(one => one.qualified === 0 && one.isHandle === repair.byStation)

/** For the check list of a quality check. Of several wrong items, the user is told about the last. */
export function checkListChecks(items: IssueRecord[]): Check[] {
  const orders = new Set<unknown>()
  const checks = items.map((item, index) => {
    const fails = item.qualified === 0
    if (needsOrder(item)) orders.add(item.isHandle)
    return checksOfItem(item, index, [
      [!fails && item.qualified !== 1, '有待检项未选择是否合格', '检查结果'],
      [fails && !hasRepairType(item), '有待检项未选择类型', '维修类型'],
      [fails && isEmpty(item.problemDesc), '有待检项未填写问题描述'],
      [!item.issuePhotos.length, '有待检项未上传检查图片'],
      [fails && item.isHandle === repair.onTheSpot && !item.dealPhotos.length, '有待检项未上传维修完成图片'],
      [needsOrder(item) && orders.size > 1, '自行报单维修项和服务站维修项不能同时选择', '维修类型'],
    ])
  })
  return [[!items.length, '无检验清单'], ...checks.toReversed().flat()]
}

export const usageChecks = (usage: CheckUsage): Check[] =>
  usage.materialFlag
    ? [
        [!usage.checkTaskMaterialList.some(one => one.quantityReal > 0), '请填写物料的实际用量', '使用物料'],
        usage.personalBorrowFlag
          ? [!usage.borrowIds.length, '请选择借件单']
          : [!usage.toStorehouseId, '请选择仓库'],
      ]
    : []
