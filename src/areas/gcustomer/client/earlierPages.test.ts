import { expect, test, vi } from 'vitest'
import { demoCustomerId } from '@/api/earlierCustomers'
import { internationalBook } from '@/api/gcustomer/crm'
import * as phone from '@/device/phone'
import { simulate } from '@/device/platform'
import LocateButton from '@/kit/places/LocateButton.vue'
import RegionPicker from '@/kit/places/RegionPicker.vue'
import { endApp, mountPage, switchApps } from '@/testing/page'
import { loadRegions } from '@/utils/regions'
import { internationalCast } from '@server/gcustomer/cast'
import { internationalVisits } from '@server/gcustomer/visits'
import { intercept, signInAs } from '@server/testing'
import create from './create.vue'
import detail from './detail.vue'
import newDetail from './newDetail.vue'

test.each([
  ['the oldest page', detail],
  ['the page with the sales stages', newDetail],
])("%s calls a customer abroad with his country's code", async (_, view) => {
  const dial = vi.spyOn(phone, 'dial').mockImplementation(() => {})
  const { id: accountId } = await signInAs(internationalCast.representative)
  const { id } = internationalVisits.book.customers.find(
    one => one.accountId === accountId && one.contactInfos?.[0]?.nationName === '66',
  )!
  const page = await mountPage(view, { id: String(id) })
  await (await vi.waitUntil(() => page.tab('公司信息'))).trigger('click')
  await page.tap('呼叫')
  expect(dial.mock.calls).toEqual([[expect.stringMatching(/^\+66 \d+$/)]])
})

test('a new customer has his country, whether the phone finds him or the user chooses a place in China', async () => {
  simulate({ position: { longitude: 100.5, latitude: 13.75 } })
  await signInAs(internationalCast.representative)
  const page = await mountPage(create)
  for (const _ of ['at once', 'asked again']) {
    await page.shows('泰国 曼谷')
    await page.getComponent(LocateButton).trigger('click')
    await expect.poll(() => page.getComponent(LocateButton).props('busy')).toBe(false)
  }
  const regions = await loadRegions()
  const [province, city] = [regions[0], regions[0].childs![0]]
  page.getComponent(RegionPicker).vm.$emit('choose', [province, city, city.childs![0]])
  await page.shows('中国 北京市')
})

test("a new customer's address that was entered before a restart isn't replaced by the phone's place", async () => {
  simulate({ position: 'refused' })
  await signInAs(internationalCast.representative)
  const open = async () => {
    const page = await mountPage(create)
    await expect.poll(() => page.getComponent(LocateButton).props('busy')).toBe(false)
    return page.get<HTMLInputElement>('[placeholder=请输入详细地址]')
  }
  await (await open()).setValue('东门')
  simulate({ position: { longitude: 100.5, latitude: 13.75 } })
  await endApp()
  expect((await open()).element.value).toBe('东门')
})

test('whoever gives an edit up while the line is down takes back nothing of a colleague’s later', async () => {
  await signInAs(internationalCast.representative)
  const load = () => internationalBook.getCustomerDetail({ id: demoCustomerId })
  const page = await mountPage(detail, { id: String(demoCustomerId) })
  await page.tap('编辑')
  await internationalBook.putCustomerMy({ ...(await load()), remark: '春节后再联系' })
  await switchApps()
  let isDown = true
  intercept(() => (isDown ? Promise.reject(new TypeError()) : undefined))
  await page.tap('取消')
  isDown = false
  await page.tap('编辑')
  await page.tap('提交')
  await page.shows('保存成功')
  expect((await load()).remark).toBe('春节后再联系')
})

test('what was typed about a customer is dropped only after a question', async () => {
  await signInAs(internationalCast.representative)
  const page = await mountPage(detail, { id: String(demoCustomerId) })
  await page.tap('编辑')
  await page.tab('备注').trigger('click')
  await page.get('textarea').setValue('春节后再联系')
  await page.tap('取消')
  expect(page.get('textarea').element.value).toBe('春节后再联系')
  await page.tap('确定')
  await expect.poll(() => page.find('textarea:enabled').exists()).toBe(false)
})

test('a wrong number of a referrer, which keeps a customer from being saved, can be corrected', async () => {
  await signInAs(internationalCast.representative)
  const load = () => internationalBook.getCustomerDetail({ id: demoCustomerId })
  const sources = [{ source: '5', referrerName: '王师傅', referrerPhone: '139' }]
  await internationalBook.putCustomerMy({ ...(await load()), sources })
  const page = await mountPage(detail, { id: String(demoCustomerId) })
  await page.tap('编辑')
  await page.tap('提交')
  await page.shows('推荐人电话输入有误')
  await page.row('推荐人电话').get('input').setValue('13900001111')
  await page.tap('提交')
  await page.shows('保存成功')
  expect((await load()).sources).toMatchObject([{ referrerPhone: '13900001111' }])
})

test('the activity that a customer came from has its own type, not a trade', async () => {
  await signInAs(internationalCast.representative)
  const page = await mountPage(detail, { id: String(demoCustomerId) })
  await (await vi.waitUntil(() => page.tab('客户来源'))).trigger('click')
  await page.shows(/活动类型\s*开业典礼/)
})
