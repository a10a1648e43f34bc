/*
 * Runs the lost-order store against the demo server as a salesperson: a refused report, a valid
 * one, then a change to it. The steps build on each other, so their order matters.
 */
import { createPinia, setActivePinia } from 'pinia'
import { expect, test } from 'vitest'
import { getCustomerList, queryClassifyCustomer } from '@/api/marketing/crm'
import { useLostOrderStore } from '@/store/modules/lostOrder'
import { cast } from '@server/core/cast'
import { decideApproval, signInAs } from '@server/testing'
import { lostOrders } from './lostOrders'

test('a report is sent once, whatever becomes of it, and counts when it has passed', async () => {
  setActivePinia(createPinia())
  await signInAs(cast.salesperson)
  const { list } = await getCustomerList({ pageNum: 1, pageSize: 100, types: '13' })
  const { id: customerId, name } = list[0]
  const store = useLostOrderStore()
  const report = {
    customerId,
    salesMode: '整车销售',
    lostOrderType: '竞争丢单',
    brand: '宏途',
    quantity: 0,
    lostDetail: '对方给出了更长的账期',
    reversePlan: '下季度再次拜访',
    lostTime: '2026-01-05 00:00:00',
    vehiclePrice: 48,
    batteryLevel: 423,
    batteryBrand: '1',
  }
  // The parameters are filled first to show that even a refused save clears them.
  store.$patch({ isSetModalParams: true, params: report })
  await expect(store.saveLostOrder(report)).rejects.toMatchObject({ message: '丢单数量应为1-1000的整数' })
  expect(store).toMatchObject({ isSetModalParams: false, params: {} })

  // The customer's letter is asked for anew each time, as it moves from P to V only through the
  // approval.
  const letter = async () => (await queryClassifyCustomer({ customerId, customerName: name })).data
  expect(await letter()).toBe('P')
  await store.saveLostOrder({ ...report, quantity: 3 })
  decideApproval(`丢单报备：${name}`)
  expect(await letter()).toBe('V')

  const { id } = lostOrders.find(one => one.customerId === customerId)!
  // Until the change is approved, the stored report keeps its quantity of 3 and only changeStatus
  // shows the request. The approval brings in the 4 and sets changeStatus back to 0.
  await store.saveLostOrder2({ ...report, id, quantity: 4 })
  expect(lostOrders.get(id)).toMatchObject({ quantity: 3, changeStatus: 2 })
  decideApproval(`丢单变更：${name}`)
  expect(lostOrders.get(id)).toMatchObject({ quantity: 4, changeStatus: 0, auditStatus: 5 })
})
