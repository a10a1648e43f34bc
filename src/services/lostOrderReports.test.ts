import { expect, test, vi } from 'vitest'
import { useLostOrderStore } from '@/store/modules/lostOrder'
import { useLostOrderReports } from './lostOrderReports'

test.each([
  [
    'a report that the server has refused is dropped',
    { status: 400, code: 30001, message: '已有战败记录' },
    1,
  ],
  ['one that has not reached it goes out again', {}, 2],
])('%s', async (_, failure, times) => {
  const store = useLostOrderStore()
  const send = vi.spyOn(store, 'saveLostOrder').mockImplementation(async () => {
    store.isSetModalParams = false
    throw failure
  })
  const { sendLostOrders } = useLostOrderReports()
  store.isSetModalParams = true
  await sendLostOrders()
  await sendLostOrders()
  expect(send).toHaveBeenCalledTimes(times)
})
