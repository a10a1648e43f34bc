import { intersectionBy } from 'es-toolkit'
import { computed, ref, shallowRef } from 'vue'
import { unlessRefused } from '@/api/operation'
import {
  borrowedSource,
  getAllHouse,
  getBorrowOrder,
  getMaintainOperationWithVin,
  warrantyDays,
} from '@/api/serviceStation/cost'
import { getAllMaterial, getBorrowMaterialList, type Material } from '@/api/serviceStation/material'
import type { OrderInfo } from '@/api/serviceStation/serviceOrder'
import { useRecord } from '@/kit/page/useRecord'
import { toast } from '@/runtime/feedback'
import { onStale } from '@/runtime/lifecycle'
import type { PartLine } from './lines'

interface Setting {
  order: OrderInfo
  crmNo?: string
  maintenanceItemId?: number
  /** Undefined while the station's kind loads. */
  isDirectService: () => boolean | undefined
}

/** Chooses the part of a line, and loads what can be chosen for that part: its sources, repairs and borrow orders. */
export function usePartChoice(line: PartLine, { order, crmNo, maintenanceItemId, isDirectService }: Setting) {
  const { id: workOrderId, truckVin } = order
  const chosen = shallowRef<Material>()
  const ofPart = { failed: false, watch: () => chosen.value } as const
  const sources = useRecord(
    () =>
      chosen.value &&
      getAllHouse({ materialId: chosen.value.materialId!, workOrderId, crmNo, maintenanceItemId }),
    ofPart,
  )
  onStale(sources.refresh) // the stock may have changed
  const hasChosenSource = ref(false)
  const offer = computed(() => {
    const { warrantyPeriod } = chosen.value ?? {}
    const source = sources.data?.find(one => one.supplierStorehouseId === line.materialStorehouseId)
    // At a direct-service station, the part's own stock shows until the user chooses a source.
    const counted = hasChosenSource.value || !isDirectService() ? (source ?? chosen.value) : chosen.value
    return {
      inventory: counted?.supplierPaperInventory ?? 0,
      warrantyDays: warrantyPeriod && warrantyDays(warrantyPeriod, order.truckDeliveryDate),
    }
  })
  const configuration = useRecord(
    () => chosen.value && getMaintainOperationWithVin({ materialId: chosen.value.materialId!, truckVin }),
    {
      ...ofPart,
      loaded: ({ faultPartList }) => (line.faultPart = faultPartList?.[0]?.faultPart ?? line.faultPart),
    },
  )

  const all = { pageNum: 1, pageSize: 99_999 }
  const fittingParts = async (materialName: string, materialNo: string) =>
    (await getAllMaterial({ materialName, materialNo, truckVin, ...all })).list ?? []
  const borrowedParts = async (searchKey: string) =>
    (await getBorrowMaterialList({ searchKey, onlyInBorrow: true, ...all })).list
  /** The parts that fit the truck. Where borrowed parts are used, only those that the user holds, if that is known. */
  async function findParts(materialName: string, materialNo: string) {
    const fitting = fittingParts(materialName, materialNo)
    if (!line.ifUseBorrow) return fitting
    const held = unlessRefused(borrowedParts(materialName || materialNo)).then(parts => parts ?? fitting)
    return intersectionBy(...(await Promise.all([fitting, held])), part => part.materialNo)
  }

  const borrowOrders = useRecord(
    () =>
      chosen.value && line.ifUseBorrow ? getBorrowOrder({ materialNo: chosen.value.materialNo }) : undefined,
    {
      failed: '获取可选借件单时报错',
      watch: () => [chosen.value, line.ifUseBorrow],
      loaded(found) {
        if (!found.length) return
        if (!line.borrowIds.length) line.borrowIds = found.map(one => one.id)
        Object.assign(line, {
          materialStorehouseId: found[0].supplierStorehouseId,
          materialStorehouseName: '',
        })
      },
    },
  )

  function dropPart() {
    Object.assign(line, { materialId: undefined, borrowIds: [] })
    chosen.value = undefined
  }

  /** Puts another part into the line, with its own price and no source yet. */
  function choosePart(part?: Material) {
    dropPart()
    if (!part) return
    const { materialId, materialName, materialNo, sellPrice = '' } = part
    Object.assign(line, {
      materialId,
      materialName,
      materialNo,
      repairType: '',
      faultPart: '',
      materialActualPrice: String(sellPrice),
      materialStorehouseId: undefined,
      materialStorehouseName: '',
    })
    chosen.value = { ...part } // a copy, so that the same part loads again
  }

  function chooseSource(id: number | string) {
    const source = sources.data!.find(one => one.supplierStorehouseId === id)!
    hasChosenSource.value = true
    Object.assign(line, {
      materialActualPrice: String(source.sellPrice),
      materialStorehouseId: source.supplierStorehouseId,
      materialStorehouseName: source.supplierStorehouseName,
      materialSourceType: source.supplierStorehouseType,
    })
    if (source.supplierStorehouseType === 'BUYING')
      toast('当前选择为外购件，外购件将无法实现仓库配件出库，请确认配件来源是否正确', { duration: 3000 })
  }

  function switchBorrowing(isOn: number) {
    dropPart()
    Object.assign(line, {
      materialNo: '',
      materialName: '',
      faultPart: '',
      materialStorehouseId: undefined,
      materialStorehouseName: '',
      materialSourceType: isOn ? borrowedSource : '',
    })
  }

  const { materialName, materialNo } = line
  useRecord(() => (materialNo ? fittingParts(materialName, materialNo) : undefined), {
    failed: '获取所有配件时报错',
    loaded: parts => (chosen.value = parts.find(part => part.materialId === line.materialId) ?? chosen.value),
  })

  return {
    chosen,
    offer,
    sources,
    configuration,
    borrowOrders,
    findParts,
    choosePart,
    dropPart,
    chooseSource,
    switchBorrowing,
  }
}
