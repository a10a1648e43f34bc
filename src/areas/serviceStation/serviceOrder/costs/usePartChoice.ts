import { reactive } from 'vue'
import { messageOf } from '@/api/operation'
import {
  borrowedSource,
  getAllHouse,
  getBorrowOrder,
  getMaintainOperationWithVin,
  warrantyDays,
  type PartConfiguration,
  type PartSource,
} from '@/api/serviceStation/cost'
import { getAllMaterial, type Material } from '@/api/serviceStation/material'
import type { OrderInfo } from '@/api/serviceStation/serviceOrder'
import { toast } from '@/runtime/feedback'
import { latest } from '@/utils/latest'
import type { PartLine } from './lines'

interface Setting {
  order: OrderInfo
  crmNo?: string
  maintenanceItemId?: number
  isDirectService?: boolean
}

/** Keeps a line in step with the part that is chosen for it, and knows what that part offers. */
export function usePartChoice(line: PartLine, { order, crmNo, maintenanceItemId, isDirectService }: Setting) {
  const { id: workOrderId, truckVin } = order
  const offer = reactive({
    sources: [] as PartSource[],
    configuration: {} as PartConfiguration,
    borrowOrders: [] as Awaited<ReturnType<typeof getBorrowOrder>>,
    inventory: 0,
    warrantyDays: 0,
  })
  const [lastSources, lastConfiguration, lastBorrowOrders] = [latest(), latest(), latest()]
  const silently = () => {}

  const findParts = async (materialName: string, materialNo: string) =>
    (await getAllMaterial({ materialName, materialNo, truckVin, pageNum: 1, pageSize: 99_999 })).list ?? []

  const loadBorrowOrders = ({ materialId, materialNo }: Material) =>
    lastBorrowOrders(getBorrowOrder({ materialNo }), found => {
      if (line.materialId !== materialId || !line.ifUseBorrow) return
      offer.borrowOrders = found
      if (!found.length) return
      if (!line.borrowIds.length) line.borrowIds = found.map(one => one.id)
      Object.assign(line, { materialStorehouseId: found[0].supplierStorehouseId, materialStorehouseName: '' })
    }).catch(error => toast(messageOf(error, '获取可选借件单时报错')))

  /** Loads what belongs to the line's part, and changes nothing that the user has entered. */
  function follow(part: Material) {
    const materialId = part.materialId!
    offer.inventory = part.supplierPaperInventory ?? 0
    offer.warrantyDays = warrantyDays(part.warrantyPeriod ?? 0, order.truckDeliveryDate)
    lastSources(getAllHouse({ materialId, workOrderId, crmNo, maintenanceItemId }), sources => {
      offer.sources = sources
      const own = sources.find(one => one.supplierStorehouseId === line.materialStorehouseId)
      if (own && !isDirectService) offer.inventory = own.supplierPaperInventory
    }).catch(silently)
    lastConfiguration(getMaintainOperationWithVin({ materialId, truckVin }), configuration => {
      offer.configuration = configuration
      line.faultPart = configuration.faultPartList?.[0]?.faultPart ?? line.faultPart
    }).catch(silently)
    if (line.ifUseBorrow) void loadBorrowOrders(part)
  }

  function dropPart() {
    Object.assign(line, { materialId: undefined, borrowIds: [] })
    offer.borrowOrders = []
  }

  function choosePart(part?: Material) {
    dropPart()
    if (!part) return
    const { materialId, materialName, materialNo, sellPrice = '' } = part
    Object.assign(line, {
      materialId,
      materialName,
      materialNo,
      repairType: '',
      materialActualPrice: String(sellPrice),
    })
    follow(part)
  }

  function chooseSource(id: number | string) {
    const source = offer.sources.find(one => one.supplierStorehouseId === id)!
    offer.inventory = source.supplierPaperInventory
    Object.assign(line, {
      materialActualPrice: String(source.sellPrice),
      materialStorehouseId: source.supplierStorehouseId,
      materialStorehouseName: source.supplierStorehouseName,
      materialSourceType: source.supplierStorehouseType,
    })
    if (source.supplierStorehouseType === 'BUYING')
      toast('当前选择为外购件，外购件将无法实现仓库配件出库，请确认配件来源是否正确', { duration: 3000 })
  }

  function switchBorrowing(isOn: number | string) {
    dropPart()
    Object.assign(line, { materialNo: '', materialName: '', faultPart: '' })
    Object.assign(line, {
      materialStorehouseId: undefined,
      materialStorehouseName: '',
      materialSourceType: isOn ? borrowedSource : '',
    })
  }

  if (line.materialNo)
    findParts(line.materialName, line.materialNo).then(
      parts => parts.filter(part => part.materialId === line.materialId).forEach(follow),
      error => toast(messageOf(error, '获取所有配件时报错')),
    )

  return { offer, findParts, choosePart, dropPart, chooseSource, switchBorrowing }
}
