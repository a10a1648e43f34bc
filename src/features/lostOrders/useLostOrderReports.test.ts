/*
 * Checks that a refused lost-order report is told once, after the page's own save, and that a
 * waiting report is dropped when its user leaves. The store carries the report, while
 * `useLostOrderReports` holds the failure between sending and telling.
 */
import { expect, test, vi } from 'vitest'
import type { OrgRecord } from '@/api/login'
import { shownToast, toast } from '@/runtime/feedback'
import { useUserStore } from '@/store/modules/user'
import { cast } from '@server/core/cast'
import { signInAs } from '@server/testing'
import { useLostOrderStore } from './store'
import { useLostOrderReports } from './useLostOrderReports'

test('a refused report is told once the page’s own save has gone well, however often that fails before', async () => {
  const store = useLostOrderStore()
  // Like the real action, the mock clears the flag before it fails. The second `sendLostOrders`
  // therefore returns early and must keep the first failure.
  vi.spyOn(store, 'saveLostOrder').mockImplementation(async () => {
    store.isSetModalParams = false
    throw { status: 400, code: 30001, message: '已有战败记录' }
  })
  const { sendLostOrders, tellLostOrders } = useLostOrderReports()
  store.isSetModalParams = true
  await sendLostOrders()
  await sendLostOrders()
  toast('保存成功')
  tellLostOrders()
  expect(shownToast.value?.message).toBe('已有战败记录')
  // The failure was cleared when it was told, so the second telling must leave this toast in
  // place.
  toast('保存成功')
  tellLostOrders()
  expect(shownToast.value?.message).toBe('保存成功')
})

const otherOrg = { id: 13, userId: cast.stationManager.userId } as OrgRecord

test.each([
  ['a sign-out', (user: ReturnType<typeof useUserStore>) => user.QUIT_LOGIN()],
  [
    'a switch of the organisation',
    (user: ReturnType<typeof useUserStore>) =>
      user.startSwitchOrgReq({ org: otherOrg, ROUTE_URL: 'SWITCHORG' }),
  ],
])('a lost-order report that waits for its page does not outlive %s', async (_, leave) => {
  await signInAs(cast.stationManager)
  const store = useLostOrderStore()
  Object.assign(store, { isSetModalParams: true, params: { customerId: 7 } })
  await leave(useUserStore())
  expect([store.isSetModalParams, store.params]).toEqual([false, {}])
})
