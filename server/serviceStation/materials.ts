import { signedIn } from '@/api/audience'
import {
  getAllMaterial,
  getBorrowMaterialList,
  getBorrowOrderMaterialList,
  getColorMaterialList,
  getIntentOrderMaterialList,
  getTerminalSellMaterialList,
  type Material,
  type MaterialSearch,
} from '@/api/serviceStation/material'
import { collection } from '@server/core/database'
import { pageOf } from '@server/core/lists'
import { serve } from '@server/core/serve'

const names = [
  '机油滤清器',
  '柴油滤清器',
  '前制动片',
  '空气干燥器',
  '水泵总成',
  '离合器片',
  '雨刮片',
  '后视镜壳',
]
const colours = ['星光白', '深空灰', '曜石黑']

/** The parts catalogue. A colour variant names the part that it belongs to. */
export const materials = collection<Material & { variantOf?: string }>('materials', () =>
  Array.from({ length: 48 }, (_, index) => {
    const materialName = `${names[index % names.length]} ${'ABCDEF'[Math.floor(index / names.length)]}型`
    const part = {
      materialNo: `KV${100_200 + index * 7}`,
      materialName,
      sellPrice: 45 + index * 13,
      supplierPaperInventory: (index * 5) % 40,
      storehouseInventory: (index * 3) % 25,
      borrowerHoldQuantity: index % 4,
    }
    if (!materialName.startsWith('后视镜壳')) return [part]
    const variants = colours.map((colorName, position) => ({
      ...part,
      materialNo: `${part.materialNo}-${position + 1}`,
      colorType: 3,
      colorName,
      variantOf: part.materialNo,
    }))
    return [part, ...variants]
  }).flat(),
)

const parts = (matches: (part: Material) => boolean = () => true) =>
  materials.all(part => !part.variantOf && matches(part))

const isBorrowed = ({ borrowerHoldQuantity }: Material) => Boolean(borrowerHoldQuantity)

const search = (question: MaterialSearch, from = parts()) =>
  pageOf(
    from.filter(part => `${part.materialNo} ${part.materialName}`.includes(question.searchKey)),
    question,
  )

serve(getAllMaterial, signedIn, ({ materialName = '', materialNo = '', ...page }) =>
  pageOf(
    parts(part => part.materialName.includes(materialName) && part.materialNo.includes(materialNo)),
    page,
  ),
)
serve(getColorMaterialList, signedIn, ({ materialNo }) =>
  materials.all(part => part.variantOf === materialNo),
)
serve(getBorrowMaterialList, signedIn, question =>
  'searchKey' in question
    ? search(question, parts(isBorrowed))
    : parts(part => isBorrowed(part) && part.materialNo.includes(question.materialNo)),
)
serve(getBorrowOrderMaterialList, signedIn, question => search(question))
serve(getTerminalSellMaterialList, signedIn, question => search(question))
serve(getIntentOrderMaterialList, signedIn, question =>
  search(question, question.borrowIds ? parts(isBorrowed) : parts()),
)
