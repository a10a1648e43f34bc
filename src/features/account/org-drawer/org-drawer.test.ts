import { flushPromises } from '@vue/test-utils'
import { expect, onTestFinished, test, vi } from 'vitest'
import type { OrgRecord } from '@/api/login'
import { sendFromAnotherPage } from '@/kit/form/testing'
import { shownToast } from '@/runtime/feedback'
import { createPage, stackPages } from '@/runtime/stack'
import { useUserStore } from '@/store/modules/user'
import { mountPage, switchApps } from '@/testing/page'
import { at, cast, orgs } from '@server/core/cast'
import { loseAnswer, signInAs } from '@server/testing'
import OrgDrawer from './org-drawer.vue'

test('a switch waits until what pages are sending has arrived in the present organisation', async () => {
  await signInAs(cast.stationManager)
  const user = useUserStore()
  const { end } = await sendFromAnotherPage()
  const page = await mountPage(OrgDrawer)
  const { id } = orgs.socialStation
  void page
    .getComponent(OrgDrawer)
    .vm.itemClick({ id, name: '社会站', userId: user.userData!.userId } as OrgRecord)
  await flushPromises()
  expect(user.userData?.orgId).toBe(cast.stationManager.orgId)
  await end()
  await expect.poll(() => user.userData?.orgId).toBe(id)
})

test('a switch gives up on what never ends', async () => {
  await signInAs(cast.stationManager)
  const user = useUserStore()
  const { end } = await sendFromAnotherPage()
  onTestFinished(() => void end())
  const page = await mountPage(OrgDrawer)
  vi.useFakeTimers()
  const { id } = orgs.socialStation
  void page
    .getComponent(OrgDrawer)
    .vm.itemClick({ id, name: '社会站', userId: user.userData!.userId } as OrgRecord)
  await vi.advanceTimersByTimeAsync(15_000)
  expect(shownToast.value?.message).toBe('还有内容正在提交，请稍后再切换')
  expect(user.userData?.orgId).toBe(cast.stationManager.orgId)
})

test('a must-read notice comes again when its answer got lost', async () => {
  const wu = at(cast.stationManager, orgs.socialStation)
  await signInAs(wu)
  loseAnswer(/targetDetail/)
  const page = await mountPage(OrgDrawer)
  expect(page.text()).not.toContain('冬季服务保障安排')
  await switchApps()
  await expect.poll(() => page.text()).toContain('冬季服务保障安排')
})

test('a notice that another page covers is still there to be read', async () => {
  vi.useFakeTimers({ toFake: ['setInterval', 'clearInterval', 'Date'] })
  await signInAs(at(cast.stationManager, orgs.socialStation))
  const page = await mountPage(OrgDrawer)
  const pass = (seconds: number) => (vi.advanceTimersByTime(seconds * 1000), flushPromises())
  const title = () => page.get('h3').text()
  stackPages.push(createPage(1, { ...page.page.route, meta: { view: () => null } }))
  await flushPromises()
  for (let minute = 0; minute < 5; minute++) await pass(60)
  expect(title()).toBe('冬季服务保障安排')

  stackPages.pop()
  await flushPromises()
  await pass(4)
  expect(page.get('article button').text()).toBe('1s')
  await pass(1)
  await expect.poll(title).toBe('外出救援安全须知')
})
