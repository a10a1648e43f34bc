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
  await expect.poll(chosen).toEqual([first.code, other.code])
})

test('a lead that has been called no longer counts when the user is back from it', async () => {
  await signInAs(storeCast.secondConsultant)
  await saveMenuOrder({ codes: [(await tiles()).find(({ code }) => code !== 'h5:cm:xiansuo')!.code] })
  await useUserStore().getMenusList()
  let total = 2
  intercept(url =>
    url.includes(saleAgentList.path) ? Response.json({ code: 200, list: [], total }) : undefined,
  )
  const page = await mountPage(Menu)
  const badge = () => page.texts('.van-badge')
  await expect.poll(badge).toEqual(['2'])
  total = 1
  await switchApps()
  await expect.poll(badge).toEqual(['1'])
})
