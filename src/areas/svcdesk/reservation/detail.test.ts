import { expect, test, vi } from 'vitest'
import { appointmentorderList, searchReservableStations } from '@/api/svcdesk/reservation'
import { mountPage, testRouter } from '@/testing/page'
import { cast } from '@server/core/cast'
import { signInAs } from '@server/testing'
import Detail from './detail.vue'

test('a reservation that was handed to another station leaves the page, which never calls it missing', async () => {
  const { orgId } = await signInAs(cast.serviceAdvisor)
  const { list } = await appointmentorderList({ orderNo: '', statusCode: 1, pageNum: 1, pageSize: 1 })
  const other = (await searchReservableStations({ name: '' })).find(one => one.id !== orgId)!
  const page = await mountPage(Detail, { appointmentOrderId: String(list[0].id) })
  const texts: string[] = []
  const watcher = new MutationObserver(() => texts.push(page.text()))
  watcher.observe(document.body, { subtree: true, childList: true, characterData: true })
  await page.tap('修改')
  await page.get('input[placeholder="请搜索服务站"]').setValue(other.name)
  await page.tap('搜索')
  await page.tap('确定')
  await page.tap('下发服务单')
  await vi.waitFor(() => expect(testRouter.currentRoute.value.path).not.toBe('/'))
  watcher.disconnect()
  expect(texts.join()).toContain('修改成功')
  expect(texts.join()).not.toContain('预约单不存在')
})
