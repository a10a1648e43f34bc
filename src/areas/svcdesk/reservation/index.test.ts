import { range } from 'es-toolkit'
import { expect, test } from 'vitest'
import { useUserStore } from '@/store/modules/user'
import { mountPage } from '@/testing/page'
import { cast } from '@server/core/cast'
import { reservations } from '@server/svcdesk/reservations'
import { intercept, signInAs } from '@server/testing'
import List from './index.vue'

test('whoever has turned a reservation far down into a service order goes on from there', async () => {
  const { orgId } = await signInAs(cast.stationManager)
  await useUserStore().getMenusList()
  const open = reservations.find(one => one.serviceStationId === orgId && !one.end && !one.workOrderId)!
  for (const index of range(30)) reservations.insert({ ...open, orderNo: `YY${index}号` })
  const page = await mountPage(List)
  const last = () => page.text().includes(open.orderNo)
  await expect.poll(last).toBe(true)
  intercept(url => (url.includes('List') ? new Promise(() => {}) : undefined))
  await page.tap('转服务工单')
  await page.tap('确定')
  await page.shows('转单成功')
  expect(last()).toBe(true)
})
