import { groupBy, sumBy, uniqBy } from 'es-toolkit'
import { inColours, type Material } from '@/api/serviceStation/material'
import { orgs } from '@server/core/cast'
import { collection } from '@server/core/database'
import { derived } from '@server/core/derived'
import { refuseUnless } from '@server/core/refusal'
import { stationOrgs } from '@server/stations/cast'

export interface Part extends Pick<Material, 'materialNo' | 'materialName' | 'colorType' | 'colorName'> {
  unit: string
  categoryName: string
  abaFlag: boolean
  isTechnicalChange: boolean
  /** The sum of the codes of the models that it fits. */
  truckModels: number
  /** The list price. */
  cents: number
  /** In days from the truck's delivery. */
  warrantyPeriod: number
  /** What a repair can do with it. */
  operations: { code: string; name: string; remark: string; workHours: number }[]
  /** A colour variant names the part that it belongs to. */
  variantOf?: string
  /** Issued to engineers by the warehouse system, and never stocked or sold by a station. */
  isTool?: true
}

const kinds: [name: string, warrantyPeriod: number, workHours: number][] = [
  ['机油滤清器', 90, 0.5],
  ['柴油滤清器', 90, 0.5],
  ['前制动片', 180, 1.5],
  ['空气干燥器', 365, 1.25],
  ['水泵总成', 1095, 3],
  ['离合器片', 365, 4],
  ['雨刮片', 90, 0.2],
  ['后视镜壳', 730, 0.5],
]
const colours = ['星光白', '深空灰', '曜石黑']

const toolPrices = {
  故障诊断仪: 6800,
  数字万用表: 420,
  扭矩扳手: 1280,
  套筒组套: 860,
  液压千斤顶: 1560,
  气动冲击扳手: 2350,
  绝缘手套: 168,
  防护面罩: 95,
  胎压检测仪: 310,
  绝缘电阻测试仪: 1890,
  轴承拉马: 540,
  绝缘鞋: 260,
}

const toolParts = () =>
  Object.entries(toolPrices).map(([materialName, yuan], index) => ({
    id: 601 + index,
    materialNo: `KT${300_100 + index * 3}`,
    materialName,
    cents: yuan * 100,
    warrantyPeriod: 365,
    operations: [],
    unit: '件',
    categoryName: '维修工具',
    abaFlag: false,
    isTechnicalChange: false,
    truckModels: 0,
    isTool: true as const,
  }))

const spareParts = () =>
  Array.from({ length: 48 }, (_, index) => {
    const [name, warrantyPeriod, workHours] = kinds[index % kinds.length]
    const part = {
      id: 1 + index,
      materialNo: `KV${100_200 + index * 7}`,
      materialName: `${name} ${'ABCDEF'[Math.floor(index / kinds.length)]}型`,
      cents: 4500 + index * 1300,
      warrantyPeriod,
      operations: [
        { code: 'REPLACE', name: '更换', remark: '含拆装', workHours },
        { code: 'REPAIR', name: '检修', remark: '', workHours: workHours * 2 },
      ],
      unit: '件',
      categoryName: warrantyPeriod < 365 ? '保养件' : '维修件',
      abaFlag: index % 3 !== 1,
      isTechnicalChange: index % 5 === 4,
      truckModels: 1 + (index % 15),
    }
    if (name !== '后视镜壳') return [part]
    const variants = colours.map((colorName, position) => ({
      ...part,
      id: part.id * 10 + position,
      materialNo: `${part.materialNo}-${position + 1}`,
      colorType: inColours,
      colorName,
      variantOf: part.materialNo,
    }))
    return [part, ...variants]
  }).flat()

/** The parts catalogue. */
export const materials = collection<Part>('materials', () => [...spareParts(), ...toolParts()])

/** What a search for parts offers: colour variants are chosen afterwards. */
export const isListedPart = (part: Part) => !part.variantOf && !part.isTool

export const partWithNo = (materialNo: string) => materials.where('materialNo', materialNo).at(0)

export const centralStoreId = 141

export const storehouses = collection<{ orgId: number; name: string }>('storehouses', () => [
  { id: 111, orgId: orgs.dealer.id, name: '岚川配件库' },
  { id: 112, orgId: orgs.dealer.id, name: '岚川服务车库' },
  { id: 131, orgId: orgs.socialStation.id, name: '澄湾配件库' },
  { id: centralStoreId, orgId: orgs.warehouse.id, name: '北岭中心库' },
  { id: 151, orgId: orgs.factory.id, name: '厂家直发库' },
  ...Object.values(stationOrgs).map(({ id: orgId, name }, place) => ({
    id: 201 + place,
    orgId,
    name: `${name.slice(0, 2)}配件库`,
  })),
])

/** Where a station sells and sends from. */
export const mainStoreOf = (orgId: number) => storehouses.where('orgId', orgId).at(0)!.id

/** Those that lend parts. */
export const supplierStores = () =>
  storehouses.all(({ orgId }) => orgId === orgs.warehouse.id || orgId === orgs.factory.id)

/** How many of a part lie in a store, and what one costs there. */
export const stock = collection<{ materialId: number; storeId: number; quantity: number; cents: number }>(
  'stock',
  () =>
    storehouses.all().flatMap(({ id: storeId, name }, place) =>
      // The small stations keep a sixth of the catalogue.
      materials
        .all(({ id, isTool }) => !isTool && (storeId < 200 || id % 6 === place % 6))
        .map(({ id: materialId, cents }) => ({
          materialId,
          storeId,
          quantity: name.includes('服务车') ? (materialId % 2) * 2 : (materialId * 11 + place * 7 + 21) % 40,
          cents,
        })),
    ),
)

/** A part in each of an organisation's stores. */
export const stockAt = (orgId: number, materialId: number) =>
  stock.where('materialId', materialId).filter(row => storehouses.get(row.storeId)!.orgId === orgId)

const rowOf = (storeId: number | undefined, materialId: number) =>
  stock.where('storeId', storeId).find(row => row.materialId === materialId)

/** In cents. Where the store doesn't keep the part, its list price. */
export const priceIn = (storeId: number | undefined, materialId: number) =>
  (rowOf(storeId, materialId) ?? materials.get(materialId)!).cents

/** Parts that an unpaid sale, an undecided check or a delivery keeps for itself, in a store or of a borrow order. */
export interface Hold {
  saleId?: number
  materialId: number
  quantity: number
  storeId?: number
  borrowId?: number
}

/** Whoever holds parts says so from their own records: `holders.push(() => standingSales(…).flatMap(…))`. */
export const holders: (() => Hold[])[] = []
const holdsByPart = derived('holdsByPart', () =>
  groupBy(
    holders.flatMap(holder => holder()),
    hold => hold.materialId,
  ),
)

export const heldBy = (
  { materialId, storeId, borrowId }: Omit<Hold, 'saleId' | 'quantity'>,
  exceptSaleId?: number,
) =>
  sumBy(holdsByPart()[materialId] ?? [], hold => {
    const isThere = borrowId ? hold.borrowId === borrowId : hold.storeId === storeId
    const isOwn = exceptSaleId !== undefined && hold.saleId === exceptSaleId
    return isThere && !isOwn ? hold.quantity : 0
  })

/** What is free: what the books say, less what is held. */
export const availableIn = (storeId: number, materialId: number, exceptSaleId?: number) =>
  (rowOf(storeId, materialId)?.quantity ?? 0) - heldBy({ storeId, materialId }, exceptSaleId)

/**
 * Puts parts into a store, or with a negative number takes them out. Refuses to take more than are available, so
 * whoever holds them gives up that hold first.
 */
export function moveStock(storeId: number, materialId: number, by: number) {
  refuseUnless(by >= 0 || availableIn(storeId, materialId) + by >= 0, '配件库存不足')
  const row = rowOf(storeId, materialId)
  if (row) stock.update(row.id, { quantity: row.quantity + by })
  else stock.insert({ storeId, materialId, quantity: by, cents: materials.get(materialId)!.cents })
}

/** The lines of a request, if each names another part of the catalogue, with a whole quantity. */
export function countedParts(items: { materialNo: string; quantity: number }[], least = 1) {
  refuseUnless(uniqBy(items, item => item.materialNo).length === items.length, '配件不能重复')
  return items.map(({ materialNo, quantity }) => {
    const part = partWithNo(materialNo)
    refuseUnless(part, '配件不存在')
    refuseUnless(Number.isInteger(quantity) && quantity >= least && quantity <= 9999, '配件数量请输入正整数')
    return { materialId: part.id, quantity }
  })
}
