import { flushPromises } from '@vue/test-utils'
import { expect, onTestFinished, test, vi } from 'vitest'
import type { OrgRecord } from '@/api/login'
import { sendFromAnotherPage } from '@/kit/form/testing'
import { shownToast } from '@/runtime/feedback'
import { useUserStore } from '@/store/modules/user'
import { mountPage } from '@/testing/page'
import { cast, orgs } from '@server/core/cast'
import { signInAs } from '@server/testing'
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
