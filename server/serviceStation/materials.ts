/*
 * Answers the searches for parts with the stock that the caller's organisation has of them.
 * `parts` filters stored parts and converts the matches with `shown`; `search` then narrows the
 * converted list by keyword and cuts out the page.
 */
import { omit, sumBy } from 'es-toolkit'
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
import type { Stored } from '@server/core/database'
import { pageOf } from '@server/core/lists'
import { serve, type Call } from '@server/core/serve'
import { materials, stockAt, type Part } from './stock'

/** With what the caller's organisation has of it. */
function shown({ id, cents, ...part }: Stored<Part>, { org }: Call): Material {
  // Adds up the rows that `stockAt` gives for the organisation; no rows give 0.
  const inventory = sumBy(stockAt(org.id, id), row => row.quantity)
  const stock = { supplierPaperInventory: inventory, storehouseInventory: inventory }
  // Prices are stored in cents: 12345 goes out as 123.45.
  return { ...omit(part, ['operations']), ...stock, materialId: id, sellPrice: cents / 100 }
}

/**
 * Leaves out variants, which are reached through `getColorMaterialList` by the number of their
 * main part.
 */
const parts = (call: Call, matches: (part: Part) => boolean = () => true) =>
  materials.all(part => !part.variantOf && matches(part)).map(part => shown(part, call))

const isBorrowed = ({ borrowerHoldQuantity }: Part) => Boolean(borrowerHoldQuantity)

/**
 * Number and name are joined with a space, so one keyword can match either; an empty one matches
 * all the parts given.
 */
const search = (question: MaterialSearch, from: Material[]) =>
  pageOf(
    from.filter(part => `${part.materialNo} ${part.materialName}`.includes(question.searchKey)),
    question,
  )

serve(getAllMaterial, signedIn, ({ materialName = '', materialNo = '', ...page }, call) =>
  pageOf(
    parts(call, part => part.materialName.includes(materialName) && part.materialNo.includes(materialNo)),
    page,
  ),
)
serve(getColorMaterialList, signedIn, ({ materialNo }, call) =>
  materials.all(part => part.variantOf === materialNo).map(part => shown(part, call)),
)
serve(getBorrowMaterialList, signedIn, (question, call) =>
  'searchKey' in question
    ? search(question, parts(call, isBorrowed))
    : parts(call, part => isBorrowed(part) && part.materialNo.includes(question.materialNo)),
)
serve(getBorrowOrderMaterialList, signedIn, (question, call) => search(question, parts(call)))
serve(getTerminalSellMaterialList, signedIn, (question, call) => search(question, parts(call)))
// The presence of `borrowIds` switches to borrowed parts, even if the array is empty.
serve(getIntentOrderMaterialList, signedIn, (question, call) =>
  search(question, question.borrowIds ? parts(call, isBorrowed) : parts(call)),
)
