import { uniqBy } from 'es-toolkit'
import { inColours, type Material } from '@/api/serviceStation/material'
import { collection } from '@server/core/database'
import { refuseUnless } from '@server/core/refusal'
import { toCents } from './cents'

export interface Part extends Pick<Material, 'materialNo' | 'materialName' | 'colorType' | 'colorName'> {
  unit: string
  categoryName: string
  abaFlag: boolean
  isTechnicalChange: boolean
  /** The sum of the codes of the models that the part fits. */
  truckModels: number
  /** The list price. */
  cents: number
  /** The warranty in days from the truck's delivery. */
  warrantyPeriod: number
  /** The operations of a repair on the part. */
  operations: { code: string; name: string; remark: string; workHours: number }[]
  /** The part of which this is a colour variant. */
  variantOf?: string
  /** True for tools, which the warehouse system issues to engineers. Stations neither stock nor sell them. */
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
    cents: toCents(yuan),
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

export const materials = collection<Part>('materials', () => [...spareParts(), ...toolParts()])

/** Whether a search finds the part. Colour variants are chosen afterwards. */
export const isListedPart = (part: Part) => !part.variantOf && !part.isTool

export const partWithNo = (materialNo: string) => materials.where('materialNo', materialNo).at(0)

/** The lines of a request. Each must name another part of the catalogue, and a whole quantity from `least`. */
export function countedParts(items: { materialNo: string; quantity: number }[], least = 1) {
  refuseUnless(uniqBy(items, item => item.materialNo).length === items.length, '配件不能重复')
  return items.map(({ materialNo, quantity }) => {
    const part = partWithNo(materialNo)
    refuseUnless(part, '配件不存在')
    refuseUnless(Number.isInteger(quantity) && quantity >= least && quantity <= 9999, '配件数量请输入正整数')
    return { materialId: part.id, quantity }
  })
}
