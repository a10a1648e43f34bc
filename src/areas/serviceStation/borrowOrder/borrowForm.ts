import { isEqual, pick } from 'es-toolkit'
import {
  borrowOrderDetail,
  type BorrowMaterialLine,
  type BorrowOrderForm,
  type Destination,
} from '@/api/serviceStation/borrowOrder'
import { getBorrowOrderMaterialList, type Material } from '@/api/serviceStation/material'
import { stored } from '@/device/storage'
import { toast } from '@/runtime/feedback'
import { times, yuan } from '@/utils/money'
import { storeStock } from '@/areas/serviceStation/components/partStock'
import { isEditable } from './approval'
import { countAndSum, loadLines } from './lines'

type Row = Partial<BorrowMaterialLine> & { materialNo: string; borrowQuantity: number }
export type Form = Omit<BorrowOrderForm, 'id' | 'materialItems'> & {
  supplierWarehouseName: string
  materialList: Row[]
  /** The order can't be edited any more. */
  ended: boolean
}

/** The address of the user's last order, with which the next one begins. */
const addressCache = stored<Partial<Destination> & { selectedArea: string[] }>('borrowOrder_address_cache')
const destination = ['province', 'city', 'district', 'address'] as const

export const areaOf = ({ province, city, district }: Destination) =>
  [province, city, district].filter(Boolean)
export const rememberAddress = (form: Form) =>
  addressCache.set({ ...pick(form, destination), selectedArea: areaOf(form) })

export function blankForm(): Form {
  const cached = addressCache.get()
  const { province = '', city = '', district = '', address = '' } = cached?.province ? cached : {}
  return {
    supplierWarehouseId: '',
    supplierWarehouseName: '',
    contactPhone: '',
    remark: '',
    province,
    city,
    district,
    address,
    materialList: [],
    ended: false,
  }
}

async function allLines(borrowId: number, pageNum = 1): Promise<Row[]> {
  const pageSize = 100
  const { list } = await loadLines({ borrowId, pageNum, pageSize })
  return list.length === pageSize ? [...list, ...(await allLines(borrowId, pageNum + 1))] : list
}

const partFields = ['materialNo', 'materialName', 'materialPic', 'categoryName', 'price', 'unit'] as const
/** A row for another order, without what has become of the parts in this one. */
const copyOf = (row: Row): Row => pick(row, [...partFields, 'borrowQuantity', 'storehouseInventory'])

export async function loadForm(id: number, isCopy: boolean): Promise<Form> {
  const [order, rows] = await Promise.all([borrowOrderDetail({ id }), allLines(id)])
  const fields = ['supplierWarehouseId', 'supplierWarehouseName', 'contactPhone', 'remark'] as const
  return {
    ...pick(order, [...fields, ...destination]),
    materialList: isCopy ? rows.map(copyOf) : rows,
    ended: !isCopy && !isEditable(order),
  }
}

export const hasInput = (form: Form) => !isEqual(form, blankForm())

/** The highest quantity of a row. */
export const mostOf = ({ storehouseInventory }: Row) => storehouseInventory || 999

/** Lowers a row's quantity to the highest, and tells the user. */
function withinStock(row: Row) {
  if (row.borrowQuantity <= mostOf(row)) return row
  toast('请确认配件最新库存及数量')
  return Object.assign(row, { borrowQuantity: mostOf(row) })
}

/** Chooses the warehouse. The parts stay, in quantities that it has. */
export async function setWarehouse(form: Form, { id, name }: { id: number; name: string }) {
  if (id === form.supplierWarehouseId) return
  Object.assign(form, { supplierWarehouseId: id, supplierWarehouseName: name })
  async function renewStock(row: Row) {
    delete row.storehouseInventory
    const asked = { searchKey: row.materialNo, supplierWarehouseId: id, pageNum: 1, pageSize: 20 }
    const { list } = await getBorrowOrderMaterialList(asked)
    if (form.supplierWarehouseId !== id) return
    const part = list.find(one => one.materialNo === row.materialNo)
    row.storehouseInventory = part && storeStock(part)
    withinStock(row)
  }
  await Promise.all(form.materialList.map(renewStock)).catch(console.error)
}

export const rowOf = (part: Material & { quantity: number | string }) =>
  withinStock({
    ...part,
    materialPic: part.mainPicUrl,
    price: part.sellPrice ?? 0,
    storehouseInventory: storeStock(part),
    borrowQuantity: Number(part.quantity) || 1,
  })

export const factsOf = (row: Row) => ({
  配件名称: row.materialName,
  配件编号: row.materialNo,
  属性分类: row.categoryName || '保养件',
  单位: row.unit,
  销售单价: yuan(row.price),
  总金额: yuan(times(row.borrowQuantity, row.price)),
  '发货数量/金额': countAndSum(row.deliveredQuantity, row.unit, row.deliveredAmount),
  '已核销数量/金额': countAndSum(row.writtenOffQuantity, row.unit, row.writtenOffAmount),
  '剩余数量/金额': countAndSum(row.toBeReturnQuantity, row.unit, row.toBeReturnAmount),
})

export const bodyOf = (form: Form): BorrowOrderForm => ({
  ...pick(form, ['supplierWarehouseId', 'remark', 'contactPhone', ...destination]),
  materialItems: form.materialList.map(({ materialNo, borrowQuantity, price = 0, unit }) => ({
    materialNo,
    quantity: borrowQuantity,
    price,
    unit,
  })),
})
