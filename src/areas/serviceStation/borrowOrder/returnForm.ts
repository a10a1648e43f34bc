import { omit } from 'es-toolkit'
import * as api from '@/api/serviceStation/borrowOrder'
import type { VisitPhoto } from '@/api/uploads'
import { checksOfCard, type Check } from '@/utils/checks'
import { yuan } from '@/utils/money'
import { isEditable } from './approval'
import { attachCode, countOf, filesIn, loadLines } from './lines'

export type Row = Omit<api.ReturnLine, 'currentReturnAmount'> & { proofFileList: VisitPhoto[] }

export interface Form {
  borrowing?: api.BorrowOrder
  rows: Row[]
  type: string
  remark: string
  reports: VisitPhoto[]
  /** The settlement can't be edited any more. */
  ended: boolean
}

export const lostType = String(api.returnTypes.lost)
export const offeredTypes = [String(api.returnTypes.givenBack), lostType]

const all = { pageNum: 1, pageSize: 1000 }
/** The files of an attachment. The server stores a name for the first one only. */
const named = (entry: api.Attachment | undefined, name: string): VisitPhoto[] =>
  entry?.attachUrlList.map((url, index) => ({
    url,
    fileName: (!index && entry.attachName) || name + (index + 1),
  })) ?? []

export const rowOf = (line: api.ReturnLine): Row => ({
  ...line,
  proofFileList: named(filesIn(line.busiAttachDTOList), `${line.materialName}_证明文件`),
})

/** A borrow order with the parts that can still be settled. */
export async function loadBorrowing(borrowId: number, returnId?: number) {
  const [borrowing, { list }] = await Promise.all([
    api.borrowOrderDetail({ id: borrowId }),
    loadLines({ borrowId, returnId, ...all }),
  ])
  const rows = list.map((line): Row => ({
    ...line,
    toBeReturnQuantity: line.availableQuantity ?? 0,
    currentReturnQuantity: line.availableQuantity ?? 0,
    busiAttachDTOList: [],
    proofFileList: [],
  }))
  return { borrowing, rows }
}

/** The parts that a settlement can take from its borrow order. Once it is saved, its own count as free. */
export const partsToSettle = async (borrowId: number, returnId?: number): Promise<Row[]> =>
  returnId
    ? (await loadBorrowing(borrowId, returnId)).rows.filter(row => row.toBeReturnQuantity)
    : (await api.getBorrowOrderMaterialsForReturn({ borrowId })).map(rowOf)

export const blankForm = async (borrowId: number): Promise<Form> => ({
  ...(borrowId ? await loadBorrowing(borrowId) : { rows: [] }),
  type: '',
  remark: '',
  reports: [],
  ended: false,
})

/** Brings the quantities that are left to settle up to date. What the user has entered stays. */
export async function updateLimits({ borrowing, rows }: Form, returnId?: number) {
  if (!borrowing) return
  const now = await loadBorrowing(borrowing.id, returnId)
  for (const row of rows) {
    const line = now.rows.find(one => one.materialNo === row.materialNo)
    Object.assign(row, line && omit(line, ['currentReturnQuantity', 'busiAttachDTOList', 'proofFileList']))
  }
}

export async function loadSaved(returnId: number, isCopy: boolean): Promise<Form> {
  const order = await api.returnOrderDetail({ id: returnId })
  const [borrowing, { list }] = await Promise.all([
    api.borrowOrderDetail({ id: order.borrowId }),
    api.getReturnOrderMaterials({ returnId, ...all }),
  ])
  const type = String(order.type)
  const reports = !isCopy && type === lostType ? named(filesIn(order.busiAttachDTOList), 'OA报告') : []
  const ended = !isCopy && !isEditable(order)
  const form = { borrowing, rows: list.map(rowOf), type, remark: order.remark ?? '', reports, ended }
  if (isCopy) await updateLimits(form)
  return form
}

export const factsOf = ({ unit, ...row }: Row) => ({
  配件编码: row.materialNo,
  配件名称: row.materialName,
  单位: unit,
  销售价格: yuan(row.price),
  借用数量: countOf(row.borrowQuantity, unit),
  持有总数量: countOf(row.borrowerHoldQuantity, unit),
  已核销数量: countOf(row.returnedQuantity, unit),
  核销中数量: countOf(row.returningQuantity, unit),
})

export const quantityLabel = '本次核销数量'

/** A draft may have quantities of 0, a submission may not. */
export const checksOf = ({ rows, type, reports }: Form, isSubmission: boolean): Check[] => [
  ...api.returnChecks({ type, materialItems: rows, busiAttachDTOList: entryOf(reports) }),
  ...rows.flatMap(({ materialName, currentReturnQuantity, toBeReturnQuantity }, index) =>
    checksOfCard(`配件${index + 1}`, [
      [isSubmission && !currentReturnQuantity, `请填写${materialName}的核销数量`, quantityLabel],
      [
        currentReturnQuantity > toBeReturnQuantity,
        `${materialName}核销数量不能超过待核销数量`,
        quantityLabel,
      ],
    ]),
  ),
]

const entryOf = (files: VisitPhoto[], more?: { attachName: string }): api.Attachment[] =>
  files.length ? [{ attachCode, attachUrlList: files.map(file => file.url), ...more }] : []

export function bodyOf({ borrowing, rows, type, remark, reports }: Form): api.ReturnOrderForm {
  const { id: borrowId, borrowNo, supplierWarehouseId, franchiseeId, franchiseeName } = borrowing!
  return {
    borrowNo,
    borrowId,
    type,
    supplierWarehouseId,
    franchiseeId,
    franchiseeName,
    remark,
    busiAttachDTOList: entryOf(reports, { attachName: reports[0]?.fileName || 'OA报告' }),
    materialItems: rows.map(row => ({
      materialNo: row.materialNo,
      quantity: row.currentReturnQuantity,
      busiAttachDTOList: [
        ...row.busiAttachDTOList.filter(entry => entry.attachCode !== attachCode),
        ...entryOf(row.proofFileList),
      ],
    })),
  }
}
