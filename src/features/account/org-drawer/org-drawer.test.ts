import { flushPromises } from '@vue/test-utils'
import { expect, test } from 'vitest'
import type { OrgRecord } from '@/api/login'
import { sendFromAnotherPage } from '@/kit/form/testing'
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
