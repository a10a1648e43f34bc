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

test('a number that is no longer searched for leaves the field', async () => {
  await signInAs(cast.stationManager)
  const page = await mountPage(List)
  const box = page.find('input')
  await box.setValue('查无此单')
  await box.trigger('keypress', { keyCode: 13 })
  await page.shows('暂无数据')
  await page.tab('已预约').trigger('click')
  await page.shows('预约单号')
  expect(box.element.value).toBe('')
})
