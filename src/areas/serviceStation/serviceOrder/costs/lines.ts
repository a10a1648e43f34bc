import { mapValues, pickBy } from 'es-toolkit'
import {
  borrowedSource,
  nobodysFault,
  type CostItem,
  type MaintainItem,
  type PartBody,
} from '@/api/serviceStation/cost'
import type { OrderInfo } from '@/api/serviceStation/serviceOrder'
import { isNotEmpty } from '@/utils/form'
import { exactNumber } from '@/utils/number'

export interface Outsourcing {
  entrustFlag: 0 | 1
  entrustFranchiseeId?: number | string
}
const isOutsourcingComplete = ({ entrustFlag, entrustFranchiseeId }: Outsourcing) =>
  !entrustFlag || entrustFranchiseeId

export const outsourcingOf = ({ entrustFlag, entrustFranchiseeId }: Outsourcing) => ({
  entrustFlag,
  entrustFranchiseeId: entrustFlag ? exactNumber(entrustFranchiseeId) : undefined,
})

/** A part as its form holds it: a new one, or a copy of the one to edit. */
export function partLine(item?: MaintainItem) {
  const isBorrowed = item?.materialSourceType === borrowedSource
  return {
    materialId: item?.materialId,
    materialName: item?.materialName ?? '',
    materialNo: item?.materialNo ?? '',
    repairType: item?.repairType ?? '',
    faultPart: item?.faultPart ?? '',
    faultFeature: item?.faultFeature ?? '',
    materialQuantity: (item?.materialQuantity ?? 0) as number | string,
    materialActualPrice: String(item?.materialActualPrice ?? ''),
    qualityProblemFlag: item?.qualityProblemFlag ?? 0,
    ifUseBorrow: Number(isBorrowed),
    borrowIds: [...(item?.borrowIds ?? [])],
    materialStorehouseId: item?.materialStorehouseId,
    materialStorehouseName: isBorrowed ? '' : (item?.materialStorehouseName ?? ''),
    materialSourceType: item?.materialSourceType ?? '',
    sourceCode: item?.sourceCode ?? '',
    sn: item?.sn ?? '',
    entrustFlag: item?.entrustFlag ?? 0,
    entrustFranchiseeId: item?.entrustFranchiseeId,
  }
}
export type PartLine = ReturnType<typeof partLine>

const lackingIn = (rows: Record<string, unknown>) => Object.keys(pickBy(rows, isFilled => !isFilled))

/** The names of the rows that must be filled in before the part can be saved. */
export function missingInPart(line: PartLine) {
  const { materialId, repairType, faultPart, faultFeature, materialQuantity, materialActualPrice } = line
  return lackingIn({
    '配件（从列表中选择）': materialId,
    ...(materialId && {
      故障部位: faultPart,
      维修操作: repairType,
      故障现象: faultFeature,
      ...(line.ifUseBorrow ? { 借件单: line.borrowIds.length } : { 配件来源: line.materialStorehouseName }),
    }),
    数量: Number(materialQuantity) !== 0,
    单价: Number(materialActualPrice) !== 0,
    外协方: isOutsourcingComplete(line),
  })
}

export function partBody(line: PartLine, order: OrderInfo, edited?: MaintainItem): PartBody {
  const isFirstMaintenance = order.type === 'IN_MAINTENANCE' && order.isFirstMaintain === 1
  const isSamePart = edited?.materialId === line.materialId
  return {
    ...outsourcingOf(line),
    workOrderId: order.id,
    maintainItemId: edited?.maintenanceItemId,
    materialId: line.materialId!,
    materialStorehouseId: exactNumber(line.materialStorehouseId) > 0 ? line.materialStorehouseId : '',
    materialSourceType: line.materialSourceType,
    materialActualPrice: Number(line.materialActualPrice),
    maintainQuality: Number(line.materialQuantity),
    repairType: line.repairType,
    faultPart: line.faultPart,
    faultPhenomenon: line.faultFeature,
    qualityProblemFlag: line.qualityProblemFlag,
    responsibleParty: isSamePart
      ? edited!.responsibleParty
      : isFirstMaintenance
        ? nobodysFault
        : line.materialNo,
    borrowIds: line.borrowIds,
    productCode: line.sourceCode,
    sn: line.sn,
  }
}

/** A fee as its form holds it: a new one, or a copy of the one to edit. */
export const feeLine = (item?: CostItem) => ({
  costTypeId: item?.type as number | string | undefined,
  feeItem: item?.item ?? '',
  warrantyType: item?.warrantyType,
  responsibleParty: item?.responsibleParty ?? '',
  originalAmount: (item?.originalAmount ?? 0) as number | string,
  applyAmount: String(item?.applyAmount ?? ''),
  remark: item?.remark ?? '',
  entrustFlag: item?.entrustFlag ?? 0,
  entrustFranchiseeId: item?.entrustFranchiseeId,
})

export type FeeLine = ReturnType<typeof feeLine>

/** The names of the rows that must be filled in before the fee can be saved. */
export function missingInFee(line: FeeLine, concedes: boolean) {
  const { costTypeId, responsibleParty, warrantyType, feeItem, applyAmount, originalAmount } = line
  const rows = {
    费用类型: costTypeId,
    费用名称: feeItem,
    保修类型: warrantyType,
    责任方: responsibleParty,
    ...(concedes ? { 原始金额: originalAmount, 让渡金额: applyAmount } : { 索赔金额: applyAmount }),
  }
  return lackingIn({ ...mapValues(rows, isNotEmpty), 外协方: isOutsourcingComplete(line) })
}

/** A typed amount without leading zeros, also an unfinished one such as "12.". Undefined if the text is no amount. */
export const typedAmount = (text: string) =>
  /^(\d+\.?\d*)?$/.test(text) ? text.replace(/^0+(?=[1-9])/, '') : undefined
