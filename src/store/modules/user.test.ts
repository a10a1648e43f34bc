import { expect, test } from 'vitest'
import { getRoles, type OrgRecord } from '@/api/login'
import { stored } from '@/device/storage'
import { kept } from '@/store/stored'
import { cast } from '@server/core/cast'
import { intercept, person, signInAs } from '@server/testing'
import { useUserStore } from './user'

const otherOrg = { id: 13, userId: cast.stationManager.userId } as OrgRecord

test('a sign-in that fails on the way to its organisation leaves no token', async () => {
  const tokenInfo = person(cast.stationManager).session
  intercept(url => {
    if (url.includes('switchOrg')) return Response.json({ message: '服务暂停' }, { status: 500 })
  })
  await expect(useUserStore().appLoginOrg({ org: otherOrg, tokenInfo })).rejects.toEqual({
    message: '服务暂停',
  })
  expect(kept.token.get()).toBeUndefined()
})

test('a switch that is answered after the sign-out signs nobody in', async () => {
  await signInAs(cast.stationManager)
  const user = useUserStore()
  const switching = user.startSwitchOrgReq({ org: otherOrg, ROUTE_URL: 'SWITCHORG' })
  await Promise.all([user.QUIT_LOGIN(), switching])
  expect(kept.token.get()).toBeUndefined()
})

test('another user’s sign-in ends the session that it finds; one’s own does not', async () => {
  const { userId } = await signInAs(cast.salesperson)
  const user = useUserStore()
  const headers = { Authorization: `Bearer ${user.token}` }
  const draft = stored<string>('draft', { until: 'signOut' })
  draft.set('mine')
  kept.defaultCategoryId.set('19')

  user.takeOrganisations(userId, [otherOrg])
  expect(draft.get()).toBe('mine')

  user.takeOrganisations(cast.stationManager.userId, [otherOrg])
  expect([draft.get(), kept.defaultCategoryId.get(), user.orgs]).toEqual([undefined, '19', [otherOrg]])
  await expect
    .poll(() => getRoles(undefined, { login: false, headers }).catch(error => error.code))
    .toBe(101022)
})

test('a token without its user, as an iPhone has it after the app was installed again, ends at the start', () => {
  kept.token.set('left')
  useUserStore().restore()
  expect([useUserStore().token, kept.token.get()]).toEqual(['', undefined])
})
