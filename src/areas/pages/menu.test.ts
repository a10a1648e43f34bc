/*
 * Mounts the menu page and compares what it shows or saves with the answers of the simulated
 * server. Each test signs in, stores a menu order with saveMenuOrder and loads it into the user
 * store with getMenusList before it mounts the page.
 */
import { flushPromises } from '@vue/test-utils'
import { expect, test } from 'vitest'
import { saveMenuOrder } from '@/api/common'
import { saleAgentList } from '@/api/digitalMarketing/pending'
import { getResource } from '@/api/login'
import { useUserStore } from '@/store/modules/user'
import { kept } from '@/store/stored'
import { mountPage, switchApps } from '@/testing/page'
import { cast } from '@server/core/cast'
import { storeCast } from '@server/digitalMarketing/cast'
import { intercept, signInAs } from '@server/testing'
import Menu from './menu.vue'

/**
 * Asks the server again at each call, so it can also read back what a save has changed.
 */
const tiles = async () => (await getResource({ timestamp: 0, bundleId: '' })).list.filter(one => one.isShow)

test('a save of one category leaves what was chosen of the others', async () => {
  await signInAs(cast.stationManager)
  const all = await tiles()
  const first = all[0]
  const other = all.find(one => one.orgCategoryId !== first.orgCategoryId)!
  await saveMenuOrder({ codes: [other.code, first.code] })
  kept.defaultCategoryId.set(String(first.orgCategoryId))
  await useUserStore().getMenusList()

  const page = await mountPage(Menu)
  for (const name of ['管理', '保存']) await page.tap(name)
  const chosen = async () =>
    (await tiles())
      .filter(one => one.seq >= 0)
      .toSorted((a, b) => a.seq - b.seq)
      .map(({ code }) => code)
  // The order is the reverse of the one stored above: saving puts the codes of the default
  // category first and those kept from the other category after them.
  await expect.poll(chosen).toEqual([first.code, other.code])
})

test('a lead that has been called no longer counts when the user is back from it', async () => {
  await signInAs(storeCast.secondConsultant)
  await saveMenuOrder({ codes: [(await tiles()).find(({ code }) => code !== 'h5:cm:xiansuo')!.code] })
  await useUserStore().getMenusList()
  let total = 2
  // Reads total at the time of each request, so the later assignment changes the next answer
  // without a new intercept.
  intercept(url =>
    url.includes(saleAgentList.path) ? Response.json({ code: 200, list: [], total }) : undefined,
  )
  const page = await mountPage(Menu)
  const badge = () => page.texts('.van-badge')
  // The whole list is compared, so a second badge anywhere on the page would fail the test too.
  await expect.poll(badge).toEqual(['2'])
  total = 1
  await switchApps()
  await expect.poll(badge).toEqual(['1'])
})

test('whoever goes back while his menus are being saved finds them as he has chosen them if that fails', async () => {
  await signInAs(cast.stationManager)
  await saveMenuOrder({ codes: (await tiles()).slice(0, 3).map(({ code }) => code) })
  await useUserStore().getMenusList()
  // Reads the variable page at each call, so after the second mount it returns the tiles of the
  // new page.
  const chosen = () => page.texts('.menu-list .menu-tile')
  let page = await mountPage(Menu)
  await page.tap('管理')
  const [first, ...others] = chosen()
  await page.get(`[aria-label=移除${first}]`).trigger('click')
  await page.findAll('.menu-tile').at(-1)!.trigger('click')
  const edited = chosen()
  expect(edited).toEqual(expect.arrayContaining(others))

  let fail = () => {}
  // Holds the save open until fail is called, which then answers it with a network error.
  const line = new Promise<Response>(resolve => (fail = () => resolve(Response.error())))
  intercept(url => (url.includes(saveMenuOrder.path) ? line : undefined))
  await page.tap('保存')
  // Takes the user off the menu page while the save is still pending. If fail ran before this, the
  // test would only cover an error on an open page.
  await mountPage(() => null)
  fail()
  await flushPromises()
  page = await mountPage(Menu)
  await page.tap('管理')
  expect(chosen()).toEqual(edited)
})
