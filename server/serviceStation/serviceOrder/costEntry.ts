/*
 * Lets a station enter, change and remove the parts and fees of a service order while its costs
 * are open. Saving or removing a part also moves stock or settles borrow orders: `takeParts` does
 * this for a stored line and `putPartsBack` reverses it, so an edit is a return followed by a new
 * taking. Each change of parts ends with `clearBlame`, because a fee can name a part of the order
 * as responsible. Amounts come in as yuan and are stored as cents.
 */
import dayjs from 'dayjs'
import { countBy } from 'es-toolkit'
import { homeStations } from '@/api/audience'
import { returnTypes } from '@/api/serviceStation/borrowOrder'
import * as api from '@/api/serviceStation/cost'
import { now } from '@server/core/clock'
import type { Collection, Stored } from '@server/core/database'
import { stationDictionaries } from '@server/core/dictionaries'
import { refuseUnless, refuseWrong } from '@server/core/refusal'
import { serve, type Call } from '@server/core/serve'
import { borrowOrders, borrowOrdersWith } from '../borrowOrder'
import { settleBorrowed, undoFitting } from '../borrowOrder/settling'
import { toCents, toYuan } from '../cents'
import { seenOrders, serviceOrders } from '.'
import { materials, type Part } from '../catalogue'
import { availableIn, moveStock, stockAt, storehouses } from '../stock'
import { isSold } from '../terminalSales/sales'
import { feeLines, feesOf, isForSale, partLines, partsOf, type FeeLine, type PartLine } from './costLines'
import { isConcession, sourceNames, needOrderWithOpenCosts } from './costs'
import type { Order } from './kinds'

const phenomena = ['磨损', '渗漏', '异响', '断裂', '功能失效']

function needPart(id: number) {
  const part = materials.get(id)
  refuseUnless(part, '配件不存在')
  return part
}

/** The parties that can be responsible for a fee. */
const partiesIn = (order: { id: number }) => [
  api.nobodysFault,
  ...partsOf(order).map(line => materials.get(line.materialId)!.materialNo),
]

/** A line that the caller can still change, with its order. */
function openLine<Line extends { workOrderId: number }>(
  lines: Collection<Line>,
  id: number | undefined,
  call: Call,
) {
  // The order is reached through the line itself, so the check for open costs is made on the order
  // that really holds the line.
  const line = lines.get(id)
  refuseUnless(line, '该费用不存在')
  return { line, order: needOrderWithOpenCosts(line.workOrderId, call) }
}

/** The outside firm that does the work, if any. */
function outsourcing({ entrustFlag, entrustFranchiseeId }: api.PartBody | api.SettlementBody) {
  refuseUnless(
    !entrustFlag || stationDictionaries.entryOf('entrust_franchisee', entrustFranchiseeId),
    '请选择外协方',
  )
  // The firm is dropped when the flag is off, so a leftover choice in the form isn't stored.
  return { entrustFlag, entrustFranchiseeId: entrustFlag ? entrustFranchiseeId : undefined }
}

// Offers just the fee types that `settlement` accepts later.
serve(api.getCostTypeList, homeStations, () =>
  stationDictionaries.get('work_order_cost_type')!.filter(({ dicCode }) => api.canEditFee(Number(dicCode))),
)
serve(api.getEntrustFranchiseeList, homeStations, () => stationDictionaries.get('entrust_franchisee')!)

// Parts

serve(api.getMaintainOperationWithVin, homeStations, ({ materialId }) => {
  const { materialName, operations } = needPart(materialId)
  return {
    faultPartList: [{ faultPart: materialName }],
    maintenanceConfigurationItemDTO: operations.map(({ code, name, remark }) => ({
      maintenanceOperation: code,
      maintenanceOperationName: name,
      maintenanceOperationRemark: remark,
    })),
    faultPhenomenonList: phenomena,
    codeExplain: operations.map(({ name, workHours }) => `${name} ${workHours} 工时`).join('，'),
  }
})

const isFromStore = (line: PartLine) => line.materialSourceType === 'STORE'

serve(api.getAllHouse, homeStations, ({ materialId, workOrderId, maintenanceItemId }, call) => {
  const order = seenOrders(call).need(workOrderId)
  const { materialNo, materialName, cents } = needPart(materialId)
  // The line that is being edited can use its own parts again.
  const own = partsOf(order).find(
    one => one.id === maintenanceItemId && one.materialId === materialId && isFromStore(one),
  )
  // The quantity of the edited line is added back to its own store. With 3 pieces available and 2
  // already on the line, the store shows 5, which is the most that the edit can use.
  const stores = stockAt(order.orgId, materialId).map(row => ({
    supplierStorehouseId: row.storeId,
    supplierStorehouseName: storehouses.get(row.storeId)!.name,
    supplierStorehouseType: 'STORE',
    supplierPaperInventory:
      availableIn(row.storeId, materialId) +
      (own?.materialStorehouseId === row.storeId ? own.materialQuantity : 0),
    sellPrice: toYuan(row.cents),
  }))
  // These sources aren't storehouses, so they show no stock and take their price from the
  // catalogue instead of from a stock row.
  const others = Object.entries(api.pseudoSources).map(([type, id]) => ({
    supplierStorehouseId: id,
    supplierStorehouseName: sourceNames[type],
    supplierStorehouseType: type,
    supplierPaperInventory: 0,
    sellPrice: toYuan(cents),
  }))
  return [...stores, ...others].map(source => ({ ...source, materialNo, materialName }))
})

serve(api.getSevenDayRepairs, homeStations, ({ workOrderId }, call) => {
  const { id, truckVin } = seenOrders(call).need(workOrderId)
  // Looks at the other orders of the same truck, whichever station they belong to. The difference
  // is cut to whole days, so an order submitted 6 days and 23 hours ago still counts.
  const lines = serviceOrders
    .all(
      other =>
        other.id !== id && other.truckVin === truckVin && dayjs(now()).diff(other.submitTime, 'day') < 7,
    )
    .flatMap(partsOf)
  // Counts lines, not pieces: a line with four pieces of a part adds one, and two lines of that
  // part add two.
  const counts = countBy(lines, line => materials.get(line.materialId)!.materialNo)
  return Object.entries(counts).map(([materialNo, num]) => ({ materialNo, num }))
})

/** The store, the borrow orders or the other source from which a part comes. */
function sourceOf(
  { materialSourceType, materialStorehouseId, borrowIds }: api.PartBody,
  part: Stored<Part>,
  call: Call,
  before?: PartLine,
) {
  if (materialSourceType === api.borrowedSource) {
    // The edited line may have used up its own borrow orders, which can be chosen again.
    const usable = [...(before?.borrowIds ?? []), ...borrowOrdersWith(part.id, call).map(({ id }) => id)]
    // An empty choice is refused separately, because `every` is true for an empty list.
    refuseUnless(borrowIds.length && borrowIds.every(id => usable.includes(id)), '请选择可用的借件单')
    // Several borrow orders can be chosen, but the line keeps one storehouse, that of the first.
    return { materialSourceType, materialStorehouseId: borrowOrders.get(borrowIds[0])!.storeId, borrowIds }
  }
  // For a pseudo source the id comes from the table, whatever storehouse the form names.
  const [, pseudoId] = Object.entries(api.pseudoSources).find(([type]) => type === materialSourceType) ?? []
  if (pseudoId) return { materialSourceType, materialStorehouseId: pseudoId, borrowIds: [] }
  // Any other type is treated as a real store, which must belong to the caller's organisation. An
  // unknown id gives undefined here and is refused by the same comparison.
  const store = storehouses.get(materialStorehouseId)
  refuseUnless(store?.orgId === call.org.id, '请选择配件来源')
  return { materialSourceType: 'STORE', materialStorehouseId: store.id, borrowIds: [] }
}

/** Refuses to change a part that was sold in a terminal sale. */
const refuseIfSold = (line: Stored<PartLine>) =>
  refuseUnless(!isSold(line), '已生成终端销售订单，不能修改终端销售的配件')

/** Takes a line's parts out of their store, or settles them with their borrow orders. */
function takeParts(line: Stored<PartLine>, { orderNo: bizNo }: Order) {
  // Needs a line that has been saved, since its id is handed to the settlement as `sourceId`. A
  // line from a pseudo source has no store and no borrow orders, so nothing moves for it.
  refuseIfSold(line)
  const { id: sourceId, materialId, materialQuantity: quantity, borrowIds } = line
  if (isFromStore(line)) moveStock(line.materialStorehouseId, materialId, -quantity)
  if (borrowIds.length)
    settleBorrowed({ type: returnTypes.fitted, borrowIds, materialId, quantity, bizNo, sourceId })
}

/** Undoes `takeParts`. */
function putPartsBack(line: Stored<PartLine>) {
  // Relies on the line's old store, part and quantity, so it must run before the line is
  // overwritten. Borrow orders are released by the line's id alone.
  refuseIfSold(line)
  if (isFromStore(line)) moveStock(line.materialStorehouseId, line.materialId, line.materialQuantity)
  if (line.borrowIds.length) undoFitting(line.id)
}

/**
 * The parts go back first, so a sold line is refused before it can be removed.
 */
function removePart(line: Stored<PartLine>) {
  putPartsBack(line)
  partLines.remove(line.id)
}

/** Removes the responsibility for fees from parts that are no longer in the order. */
function clearBlame(order: { id: number }) {
  // The parties are read after the parts have changed. If the only line of a part is gone, fees
  // blamed on it fall back to `nobodysFault`; if another line of the same part remains, they keep
  // it.
  const parties = partiesIn(order)
  for (const fee of feesOf(order))
    if (!parties.includes(fee.responsibleParty))
      feeLines.update(fee.id, { responsibleParty: api.nobodysFault })
}

/** Removes the costs of an order that was given up, and returns its parts. What was sold stays. */
export function giveUpCosts(order: Stored<Order>) {
  // Fees go without the checks on type that a user's deletion has to pass.
  for (const fee of feesOf(order)) feeLines.remove(fee.id)
  // Sold lines have to be skipped here, because `removePart` would refuse them and stop the
  // clean-up.
  for (const line of partsOf(order)) if (!isSold(line)) removePart(line)
}

serve(api.getresetStorehouse, homeStations, (body, call) => {
  const order = needOrderWithOpenCosts(body.workOrderId, call)
  // The line is searched only among this order's parts. An id from another order therefore isn't
  // found and is refused below, whereas a form without an id means a new line.
  const before = partsOf(order).find(line => line.id === body.maintainItemId)
  const part = needPart(body.materialId)
  refuseUnless(before || !body.maintainItemId, '该费用不存在')
  refuseWrong(api.partChecks(body))
  refuseUnless(
    part.operations.some(({ code }) => code === body.repairType),
    '请选择维修操作',
  )
  refuseUnless(body.faultPart && body.faultPhenomenon, '请选择故障现象')
  // The old line is handed to `sourceOf` only if the part is the same, because its borrow orders
  // can't be used again for a different part.
  const line: PartLine = {
    ...sourceOf(body, part, call, before?.materialId === part.id ? before : undefined),
    ...outsourcing(body),
    workOrderId: order.id,
    materialId: part.id,
    materialQuantity: body.maintainQuality,
    cents: toCents(body.materialActualPrice),
    repairType: body.repairType,
    faultPart: body.faultPart,
    faultFeature: body.faultPhenomenon,
    qualityProblemFlag: body.qualityProblemFlag,
    responsibleParty: body.responsibleParty,
    sourceCode: body.productCode,
    sn: body.sn,
    sevenDayUserNum: body.sevenDayUserNum ?? before?.sevenDayUserNum,
  }
  // Lines of one part that are left to terminal sale must share one price. If one stands at 100
  // yuan, a second at 90 is refused; the edited line is left out of the comparison, so a sole line
  // can change its price freely.
  const isSameForSale = (one: PartLine) => one.materialId === part.id && isForSale(one)
  refuseUnless(
    !isSameForSale(line) ||
      partsOf(order).every(one => one.id === before?.id || !isSameForSale(one) || one.cents === line.cents),
    '同一配件的终端销售单价须一致',
  )
  // The old parts return before the new ones are taken. If 1 piece is in the store and a line goes
  // from 2 to 3, the stock rises to 3 and then falls to 0; taking first would ask for 3 while
  // there is 1.
  if (before) putPartsBack(before)
  // Has to come before `takeParts`, which links borrow orders to the id of the saved line.
  const saved = partLines.upsert(before, line)
  takeParts(saved, order)
  clearBlame(order)
  return { id: saved.id }
})

serve(api.postDeleteRepair, homeStations, ({ maintenanceItemId }, call) => {
  const { line, order } = openLine(partLines, maintenanceItemId, call)
  removePart(line)
  clearBlame(order)
})

// Fees

/** How a fee is settled: who pays how much of it, and whose fault it is. */
function settlement(
  body: api.SettlementBody,
  order: Stored<Order>,
  { type, cents }: Pick<FeeLine, 'type' | 'cents'>,
) {
  const { applyAmount, warrantyType, responsibleParty, remark } = body
  refuseUnless(api.canEditFee(type), '该费用不能修改')
  refuseUnless(partiesIn(order).includes(responsibleParty), '请选择责任方')
  // The amount is text and must be plain digits with an optional decimal part. "12.5" passes,
  // while an empty text, "-1", ".5" and "1e3" don't.
  refuseUnless(/^\d+(\.\d+)?$/.test(applyAmount) && Number(applyAmount) < api.mostYuan, '金额输入有误')
  // A concession has further limits, which depend on the fee's full amount and type. That is why
  // the caller passes the amount about to be stored, not the one from before the edit.
  if (isConcession(warrantyType, order)) refuseWrong(api.concessionChecks(applyAmount, toYuan(cents), type))
  return { ...outsourcing(body), applyCents: toCents(applyAmount), warrantyType, responsibleParty, remark }
}

serve(api.postAddWorkOrderCost, homeStations, (body, call) => {
  const { costId, costTypeId: type, feeItem: item, originalAmount } = body
  // With a `costId`, the order comes from the stored fee and the form's `workOrderId` is ignored.
  // Without one, a new fee is begun for the order that the form names.
  const { line: before, order } = costId
    ? openLine(feeLines, costId, call)
    : { line: undefined, order: needOrderWithOpenCosts(body.workOrderId, call) }
  refuseUnless(!before || before.shopEditAble, '该费用只能修改结算信息')
  // A fee can move to another type only if its present type may be deleted, since changing the
  // type would otherwise get round that limit.
  refuseUnless(!before || before.type === type || api.canDeleteFee(before.type), '该费用的类型不能修改')
  refuseUnless(stationDictionaries.entryOf('work_order_cost_type', type), '请选择费用类型')
  refuseUnless(item.trim(), '请输入费用名称')
  // NaN fails both comparisons, so it is refused together with negative and too large amounts.
  refuseUnless(originalAmount >= 0 && originalAmount < api.mostYuan, '金额输入有误')
  const cents = toCents(originalAmount)
  const line = { ...settlement(body, order, { type, cents }), workOrderId: order.id, type, item, cents }
  // `shopEditAble` is set only when a fee is inserted. An update needs no value for it, because
  // the check above has already required it to be set.
  return {
    id: (before ? feeLines.update(before.id, line) : feeLines.insert({ ...line, shopEditAble: 1 })).id,
  }
})

serve(api.postEditWorkOrderSettle, homeStations, (body, call) => {
  const { line, order } = openLine(feeLines, body.costId, call)
  // Type and full amount are taken from the stored line, so this way of editing can change only
  // the settlement. It works for fees that have `shopEditAble` 0 too.
  return { id: feeLines.update(line.id, settlement(body, order, line)).id }
})

serve(api.getDeleteWorkOrderCost, homeStations, ({ id }, call) => {
  const { line } = openLine(feeLines, id, call)
  refuseUnless(api.canDeleteFee(line.type), '该费用不能删除')
  feeLines.remove(line.id)
})
