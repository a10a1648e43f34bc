import { expect, test } from 'vitest'
import { blankForm, setWarehouse } from './borrowForm'

test('another warehouse keeps the rows, but not the stock of the one before', () => {
  const row = { materialNo: 'KV100200', borrowQuantity: 2 }
  const form = {
    ...blankForm(),
    supplierWarehouseId: 141,
    materialList: [{ ...row, storehouseInventory: 3 }],
  }
  setWarehouse(form, { id: 141, name: '北岭中心库' })
  expect(form.materialList[0].storehouseInventory).toBe(3)
  setWarehouse(form, { id: 151, name: '厂家直发库' })
  expect(form.materialList).toEqual([row])
})
