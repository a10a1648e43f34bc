/*
 * Mounts the entry form and the day page of manager visits against the test server and drives them
 * through taps, the back button and a moved clock. Each test signs in before it mounts, and
 * replies are broken or replaced before mounting too, so that the first load already meets them.
 * Together the tests guard stored entries against being overwritten by mistake, and see to it that
 * the question about unsaved data comes only where something can be lost.
 */
import { flushPromises } from '@vue/test-utils'
import { expect, test, vi } from 'vitest'
import { entryTypes, getDetailList, getManagerList } from '@/api/marketing/managerVisit'
import PhotoGrid from '@/kit/media/PhotoGrid.vue'
import RegionPicker from '@/kit/places/RegionPicker.vue'
import { shownModals } from '@/runtime/feedback'
import { pressBack } from '@/runtime/stack'
import { cast } from '@server/core/cast'
import { breakDown, intercept, signInAs } from '@server/testing'
import { mountPage, switchApps } from '@/testing/page'
import Entry from './add.vue'
import Day from './oneDayVisit.vue'

/**
 * Values are text, as in an address, so the right to edit is 'true' and not a boolean. Tests add
 * the page type and the entry's id.
 */
const query = { id1: '20260310', visitTime: '2026-03-10', canEditCustomerVisit: 'true' }

test("an entry that has failed to load can't be saved over", async () => {
  await signInAs(cast.branchHead)
  breakDown(/visitManagerQuery/)
  const page = await mountPage(Entry, { ...query, pageType: 'edit', id2: '1' })
  await page.shows('加载失败')
  expect(page.text()).not.toContain('保存')
})

test('going back asks before it drops photos, too', async () => {
  await signInAs(cast.branchHead)
  const page = await mountPage(Entry, { ...query, pageType: 'add' })
  const photos = page.getComponent(PhotoGrid).props('photos')!
  // The array is changed in place, without an event from the grid, so the page has to notice a
  // change inside it.
  photos.push({ url: '/a.jpg' })
  pressBack()
  expect(shownModals.map(({ content }) => content)).toEqual(['有未保存的数据，确定返回吗？'])
})

test('the customer is back after a tap on the wrong type, and his region stays after a look at the list', async () => {
  await signInAs(cast.branchHead)
  const stored = {
    id: 1,
    type: entryTypes.customer,
    customerId: '1',
    customerName: '恒远物流',
    nameProv: '福建省',
    pictureList: [],
  }
  // The list names a region other than the stored one, 浙江省 against 福建省, so that an overwritten
  // region would show. The id is a number here and text in the entry, yet both mean the same
  // customer.
  const list = [{ id: 1, name: '恒远物流', province: '33', provinceName: '浙江省' }]
  intercept(url => {
    if (url.includes('getCustomerList')) return Response.json({ list, total: 1 })
    return url.includes('visitManagerQuery') ? Response.json({ data: stored }) : undefined
  })
  const page = await mountPage(Entry, { ...query, pageType: 'edit', id2: '1' })
  await page.shows('恒远物流')
  await page.tap('内部事务')
  // Changing the type hides the customer but must not clear him from the form, or the tap back
  // would find nothing.
  expect(page.text()).not.toContain('恒远物流')
  await page.tap('客户拜访')
  expect(page.text()).toContain('恒远物流')
  await page.row('客户名称').trigger('click')
  await expect.poll(() => page.findAll('[role=option]')).toHaveLength(1)
  await page.get('[role=option]').trigger('click')
  await flushPromises()
  expect(page.text()).toContain('福建省')
  pressBack()
  expect(shownModals).toEqual([]) // nothing has changed
})

test("a customer without a goal label or a region doesn't get the former customer's", async () => {
  await signInAs(cast.branchHead)
  // Three answers for four choices, handed out in the order of the requests. Only the first has a
  // label, so a label seen later would be a leftover.
  const goals = [{ data: { goalType: 1, goalTypeName: '本月必访客户' } }, {}, {}]
  const list = [
    { id: 1, name: '恒远', province: '33', provinceName: '浙江省', city: '3301', cityName: '杭州市' },
    { id: 2, name: '北岭', province: '32', provinceName: '江苏省' },
    { id: 3, name: '临港' },
  ]
  intercept(url => {
    if (url.includes('goalLabel')) return Response.json(goals.shift())
    return url.includes('getCustomerList') ? Response.json({ list, total: list.length }) : undefined
  })
  const page = await mountPage(Entry, { ...query, pageType: 'add' })
  async function tap(text: string) {
    // Takes the last match, so where buttons and rows share a text, the one further down the page
    // is tapped.
    await page
      .findAll('button, .row')
      .findLast(one => one.text().includes(text))!
      .trigger('click')
    await flushPromises()
  }
  async function choose(nth: number) {
    await tap('客户名称')
    await expect.poll(() => page.findAll('[role=option]').length).toBeGreaterThan(1)
    await page.findAll('[role=option]')[nth].trigger('click')
    await flushPromises()
  }
  await tap('客户拜访')
  await choose(0)
  await page.shows('本月必访客户')
  expect(page.text()).toMatch(/浙江省.*杭州市/)
  // The second customer has a province but no city, so 杭州市 would remain if only the fields he
  // brings were replaced.
  await choose(1)
  expect(page.text()).toContain('江苏省')
  expect(page.text()).not.toMatch(/本月必访客户|杭州市/)
  const entered = [
    { code: '35', name: '福建省' },
    { code: '3502', name: '厦门市' },
  ]
  page.getComponent(RegionPicker).vm.$emit('choose', entered)
  // A region entered by hand survives choosing the same customer, since only a change of customer
  // replaces it.
  await choose(1) // the same customer again
  expect(page.text()).toContain('福建省')
  await choose(2)
  // Wait for the third answer to be taken before looking at the region, as the request may still
  // be on its way.
  await expect.poll(() => goals).toEqual([])
  expect(page.text()).not.toContain('福建省')
})

test('from noon of the next day on, a day can only be read, also on a page that was left open', async () => {
  // At 11:00 on the 16th, the 15th can still be edited; at 12:01 it can't.
  vi.setSystemTime('2026-12-16T11:00')
  await signInAs(cast.branchHead)
  const days = await getManagerList({ visitTime: '2026-12' })
  const { id, visitTime } = days.find(one => one.visitTime.startsWith('2026-12-15'))!
  const page = await mountPage(Day, { id1: String(id), visitTime, canEditCustomerVisit: 'true' })
  await page.shows('编辑')
  vi.setSystemTime('2026-12-16T12:01')
  // Moving the clock alone tells the page nothing. Leaving the app and returning gives it the
  // occasion to look again.
  await switchApps()
  // The lookahead refuses a text with 编辑 in it, so the edit button must be gone while 详情 is there.
  await page.shows(/^(?!.*编辑).*详情/)
})

test('an entry that is being edited at noon of the next day stays to be read, and asks nothing on the way back', async () => {
  vi.setSystemTime('2026-12-16T11:59')
  await signInAs(cast.branchHead)
  const id1 = '20261215'
  const [{ id }] = await getDetailList({ id: id1 })
  const day = { id1, visitTime: '2026-12-15', canEditCustomerVisit: 'true' }
  const page = await mountPage(Entry, { ...day, pageType: 'edit', id2: String(id) })
  await page.get('textarea').setValue('省区晨会')
  // The text was written a minute before noon and is saved a minute after, so the refusal meets a
  // form with changes in it.
  vi.setSystemTime('2026-12-16T12:01')
  await page.tap('保存')
  await page.shows('不能再修改')
  expect(page.get('textarea').element.value).toBe('省区晨会')
  // The text differs from what is stored, but it can't be saved any more, so a question about
  // unsaved data would be pointless.
  pressBack()
  expect(shownModals).toEqual([])
})

test('an edited entry is saved as the one that the day lists', async () => {
  await signInAs(cast.branchHead)
  const stored = {
    visitStartTime: '2026-03-10 09:00',
    visitEndTime: '2026-03-10 10:00',
    type: entryTypes.internal,
  }
  const saved = vi.fn()
  intercept((url, { body }) => {
    if (url.includes('visitManagerQuery')) return Response.json({ data: stored })
    // Other requests get no made-up reply; only the query and the saving matter here.
    if (!url.includes('createVisit')) return
    saved(JSON.parse(String(body)).csVisitManagerDetailReq.id)
    return Response.json({})
  })
  const page = await mountPage(Entry, { ...query, pageType: 'edit', id2: '17' })
  await page.shows('内部事务')
  await page.tap('保存')
  // The stored reply names no id, so '17' can only come from the page's address.
  await expect.poll(() => saved).toHaveBeenCalledWith('17')
})
