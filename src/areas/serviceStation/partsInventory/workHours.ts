/*
 * Loads the repair operations and prices of stocked parts on demand and keeps them as reactive
 * state for a list. ensure asks the server for a row's part and stores the normalized answer by
 * materialId, so rows with the same part share one request and one result. Failures are kept by
 * row instead. The other functions that useWorkHours returns only read what ensure has left
 * behind.
 */
import { reactive } from 'vue'
import {
  getMaintenanceConfiguration,
  type MaintenanceConfiguration,
  type MaintenanceItem,
  type PartStockRecord,
} from '@/api/serviceStation/stock'
import { toast } from '@/runtime/feedback'
import { defaultHourPrice } from './priceSheet'

/**
 * The same value may come under several names; the first that is neither null nor undefined wins.
 * Flags pass through Number because Boolean('0') would be true, while Number('0') leads to false.
 */
const normalizeWorkHour = (item: MaintenanceItem) => ({
  operationName: item.maintenanceOperationName || item.operationName || item.maintenanceOperation || '',
  workHour: Number(item.manHours ?? item.workHour ?? item.workHours ?? item.h) || 0,
  oldPartFlag: Boolean(Number(item.beGenOldMaterial ?? item.oldPartFlag ?? item.old)),
  materialFeeFlag: Boolean(Number(item.beReplaceMaterial ?? item.materialFeeFlag ?? item.fee)),
  /** How often the operation is done, as the user enters it. */
  opQty: 0,
})

export function normalizeMaintenanceConfiguration(config: MaintenanceConfiguration) {
  const items = config.maintenanceConfigurationItemDTO ?? config.maintenanceItemList ?? []
  const faults = config.faultPartList ?? []
  // A missing price becomes NaN, which fails the test price > 0 below just as 0 does, so both end
  // as defaultHourPrice.
  const price = Number(config.manHourPrice ?? faults[0]?.manHourPrice ?? items[0]?.manHourPrice)
  return {
    list: items.map(normalizeWorkHour),
    faultPart: faults
      .map(({ faultPart }) => faultPart?.replace(/[,，、;；\s]+$/, ''))
      .filter(Boolean)
      .join('/'),
    productGroup: faults[0]?.productGroupDesc || items[0]?.productGroupDesc || '',
    sellPrice: config.sellPrice,
    manHourPrice: price > 0 ? price : defaultHourPrice,
  }
}
export type WorkHourConfig = ReturnType<typeof normalizeMaintenanceConfiguration>

/** Tells the rows apart: a part in a store. */
export const rowKeyOf = ({ franchiseeName, storehouseName, materialNo }: PartStockRecord) =>
  [franchiseeName, storehouseName, materialNo].join('/')

/** The repair operations of the listed parts, with their counts. */
export function useWorkHours() {
  const configs = reactive(new Map<number | undefined, WorkHourConfig>())
  const pending = reactive(new Set<number | undefined>())
  const failedRows = reactive(new Set<string>())
  const configOf = (row: PartStockRecord) => configs.get(row.materialId)

  async function ensure(row: PartStockRecord) {
    const { materialId } = row
    // A failed part is in neither collection, so the next call for it asks again.
    if (configs.has(materialId) || pending.has(materialId)) return
    if (!materialId) {
      failedRows.add(rowKeyOf(row))
      return toast('缺少配件id，无法查询维修工时')
    }
    pending.add(materialId)
    await getMaintenanceConfiguration({ materialId }).then(
      config => configs.set(materialId, normalizeMaintenanceConfiguration(config ?? {})),
      () => failedRows.add(rowKeyOf(row)),
    )
    // The second handler above turns a refused request into an entry of failedRows, so this line
    // is reached then too.
    pending.delete(materialId)
  }

  function stateOf(row: PartStockRecord) {
    // Undefined means not loaded yet and 0 means loaded without operations, hence the comparisons
    // with 0 below.
    const count = configOf(row)?.list.length
    if (count) return { text: `${count} 项维修操作`, isEmpty: false }
    return { text: count === 0 ? '暂未维护' : '查看明细', isEmpty: count === 0 }
  }

  return {
    ensure,
    configOf,
    stateOf,
    isPending: (row: PartStockRecord) => pending.has(row.materialId),
    // Entries stay in failedRows, so a failure is hidden once the part has been loaded, even
    // through another row.
    hasFailed: (row: PartStockRecord) => failedRows.has(rowKeyOf(row)) && !configOf(row),
    /** The price of a part: the row's own, or else that of its configuration. */
    priceOf: (row: PartStockRecord) =>
      ((row.sellPrice ?? '') === '' ? configOf(row)?.sellPrice : row.sellPrice) || 0,
  }
}
