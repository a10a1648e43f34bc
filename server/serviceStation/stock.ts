import type { Material } from '@/api/serviceStation/material'
import { orgs } from '@server/core/cast'
import { collection } from '@server/core/database'
import { refuseUnless } from '@server/core/refusal'

export interface Part extends Pick<
  Material,
  'materialNo' | 'materialName' | 'colorType' | 'colorName' | 'borrowerHoldQuantity'
> {
  /** The list price. */
  cents: number
  /** In days from the truck's delivery. */
  warrantyPeriod: number
  /** What a repair can do with it. */
  operations: { code: string; name: string; remark: string; workHours: number }[]
  /** A colour variant names the part that it belongs to. */
  variantOf?: string
}

const kinds: [name: string, warrantyPeriod: number, workHours: number][] = [
  ['机油滤清器', 90, 0.5],
  ['柴油滤清器', 90, 0.5],
  ['前制动片', 180, 1.5],
  ['空气干燥器', 365, 1],
  ['水泵总成', 1095, 3],
  ['离合器片', 365, 4],
  ['雨刮片', 90, 0.2],
  ['后视镜壳', 730, 0.5],
]
const colours = ['星光白', '深空灰', '曜石黑']

/** The parts catalogue. */
export const materials = collection<Part>('materials', () =>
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
      borrowerHoldQuantity: index % 4,
    }
    if (name !== '后视镜壳') return [part]
    const variants = colours.map((colorName, position) => ({
      ...part,
      id: part.id * 10 + position,
      materialNo: `${part.materialNo}-${position + 1}`,
      colorType: 3,
      colorName,
      variantOf: part.materialNo,
    }))
    return [part, ...variants]
  }).flat(),
)

export const partWithNo = (materialNo: string) => materials.find(part => part.materialNo === materialNo)

export const storehouses = collection<{ orgId: number; name: string }>('storehouses', () => [
  { id: 111, orgId: orgs.dealer.id, name: '岚川配件库' },
  { id: 112, orgId: orgs.dealer.id, name: '岚川服务车库' },
  { id: 131, orgId: orgs.socialStation.id, name: '澄湾配件库' },
  { id: 141, orgId: orgs.warehouse.id, name: '北岭中心库' },
])

/** How many of a part lie in a store, and what one costs there. */
export const stock = collection<{ materialId: number; storeId: number; quantity: number; cents: number }>(
  'stock',
  () =>
    storehouses.all().flatMap(({ id: storeId, name }, place) =>
      materials.all().map(({ id: materialId, cents }) => ({
        materialId,
        storeId,
        quantity: name.includes('服务车') ? (materialId % 2) * 2 : (materialId * 11 + place * 7 + 21) % 40,
        cents,
      })),
    ),
)

/** A part in each of an organisation's stores. */
export const stockAt = (orgId: number, materialId: number) =>
  stock.all(row => row.materialId === materialId && storehouses.get(row.storeId)!.orgId === orgId)

/** Puts parts into a store, or with a negative number takes them out. Refuses to take more than there are. */
export function moveStock(storeId: number, materialId: number, by: number) {
  const row =
    stock.find(one => one.storeId === storeId && one.materialId === materialId) ??
    stock.insert({ storeId, materialId, quantity: 0, cents: materials.get(materialId)!.cents })
  refuseUnless(row.quantity + by >= 0, '配件库存不足')
  stock.update(row.id, { quantity: row.quantity + by })
}
