import { range } from 'es-toolkit'
import { expect, test } from 'vitest'
import { borrowOrderMaterialList, getSupplierWarehouses } from '@/api/serviceStation/borrowOrder'
import { cast } from '@server/core/cast'
import { demoBorrowId } from '@server/serviceStation/borrowOrder/cast'
import { materials } from '@server/serviceStation/catalogue'
import { availableIn } from '@server/serviceStation/stock'
import { intercept, signInAs } from '@server/testing'
import { blankForm, factsOf, loadForm, rememberAddress, rowOf, setWarehouse } from './borrowForm'

test('a part shows what all of its pieces cost', () => {
  const part = {
    materialNo: 'KV100200',
    materialName: '机油滤清器',
    unit: '个',
    sellPrice: 45.5,
    quantity: 3,
  }
  expect(factsOf(rowOf(part as Parameters<typeof rowOf>[0]))).toMatchObject({
    属性分类: '保养件',
    销售单价: '¥45.50',
    总金额: '¥136.50',
  })
})

test.each([
  [9, 5],
  [3, 3],
  [0, 5], // it may come in until the order is approved
])('with %i pieces in the warehouse, five that are added count as %i', (storehouseInventory, taken) => {
  const part = { materialNo: 'KV100200', materialName: '机油滤清器', storehouseInventory }
  expect(rowOf({ ...part, quantity: 5 }).borrowQuantity).toBe(taken)
})

test('another warehouse keeps the rows, in quantities that it has', async () => {
  await signInAs(cast.serviceAdvisor)
  const form = await loadForm(demoBorrowId('draft'), false)
  const [first, second] = form.materialList
  const other = (await getSupplierWarehouses()).find(({ id }) => id !== form.supplierWarehouseId)!
  const [most, left] = form.materialList.map(({ materialNo }) =>
    availableIn(other.id, materials.only({ materialNo }).id),
  )
  expect([first, second].map(row => row.storehouseInventory)).not.toEqual([most, left])
  first.borrowQuantity = most + 1
  await setWarehouse(form, other)
  expect([first, second]).toMatchObject([
    { borrowQuantity: most, storehouseInventory: most },
    { borrowQuantity: 1, storehouseInventory: left },
  ])
})

test('a new order goes where the last one of its user went, and not to the station of whoever had the phone before', async () => {
  const place = { province: '浙江省', city: '湖州市', district: '吴兴区', address: '物流园路12号' }
  await signInAs(cast.serviceAdvisor)
  rememberAddress({ ...blankForm(), ...place })
  await signInAs(cast.engineer)
  expect(blankForm().address).toBe('')
  await signInAs(cast.serviceAdvisor)
  expect(blankForm()).toMatchObject(place)
})

test('an order of more than a hundred parts is edited with all of them, also where their server counts none', async () => {
  await signInAs(cast.serviceAdvisor)
  const all = range(120).map(index => ({ materialNo: `KV${index}`, price: 9, borrowQuantity: 1 }))
  intercept((url, { body }) => {
    if (!url.includes(borrowOrderMaterialList.path)) return
    const { pageNum, pageSize } = JSON.parse(String(body))
    return Response.json({ data: all.slice((pageNum - 1) * pageSize, pageNum * pageSize) })
  })
  expect((await loadForm(demoBorrowId('draft'), false)).materialList).toEqual(all)
})

test('a copy shows nothing of what has become of the former order’s parts', async () => {
  await signInAs(cast.serviceAdvisor)
  const shipped = async (isCopy: boolean) => {
    const { materialList } = await loadForm(demoBorrowId('lent'), isCopy)
    return factsOf(materialList[0])['发货数量/金额']
  }
  expect(await shipped(false)).toMatch(/^[1-9]/)
  expect(await shipped(true)).toBe('0 件 / ¥0.00')
})
