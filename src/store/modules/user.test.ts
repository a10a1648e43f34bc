import { flushPromises } from '@vue/test-utils'
import { createPinia, setActivePinia } from 'pinia'
import { expect, onTestFinished, test, vi } from 'vitest'
import { getRoles, type OrgRecord } from '@/api/login'
import { pushClientId } from '@/device/push'
import { stored } from '@/device/storage'
import { createPage, stackPages, waitingPages } from '@/runtime/stack'
import { kept } from '@/store/stored'
import { at, cast, orgs } from '@server/core/cast'
import { members, users } from '@server/core/people'
import { endAllSessions } from '@server/core/session'
import { signInAnswer, tokenFor } from '@server/shell/answers'
import { holdUp, intercept, loseAnswer, person, refused, signInAs } from '@server/testing'
import { useUserStore } from './user'

vi.mock('@/device/push', { spy: true })

const otherOrg = { id: 13, userId: cast.stationManager.userId } as OrgRecord

test('a sign-in that fails on the way to its organisation leaves no token', async () => {
  const tokenInfo = person(cast.stationManager).session
  intercept(url => {
    if (url.includes('switchOrg')) return Response.json({ message: '服务暂停' }, { status: 500 })
  })
  await refused(useUserStore().appLoginOrg({ org: otherOrg, tokenInfo }), '服务暂停')
  expect(kept.token.get()).toBeUndefined()
})

test('a new sign-in reaches its organisation though the former one has run out', async () => {
  await signInAs(cast.stationManager)
  endAllSessions()
  const tokenInfo = tokenFor(members.get(cast.stationManager.memberId)!)
  await useUserStore().appLoginOrg({ org: otherOrg, tokenInfo, ROUTE_URL: 'SWITCHORG' })
  expect(useUserStore().userData!.orgId).toBe(otherOrg.id)
})

test('a switch during which the line is gone for a moment ends in the other organisation', async () => {
  await signInAs(cast.stationManager)
  loseAnswer(/common\/resource/)
  await useUserStore().startSwitchOrgReq({ org: otherOrg, ROUTE_URL: 'SWITCHORG' })
  expect(useUserStore().userData!.orgId).toBe(otherOrg.id)
})

test('a sign-in asks for the role and the menus side by side', async () => {
  const asked: string[] = []
  intercept(url => {
    if (!/getRoles|resource/.test(url)) return
    asked.push(url)
    return new Promise(() => {})
  })
  const tokenInfo = tokenFor(members.get(cast.stationManager.memberId)!)
  void useUserStore().setUp({ org: otherOrg, ROUTE_URL: 'SWITCHORG' }, tokenInfo)
  await expect.poll(() => asked).toHaveLength(2)
  useUserStore().giveUpSignIn()
})

test('whoever has no role in digital marketing signs in all the same', async () => {
  intercept(url => (url.includes('getRoles') ? Response.json({ roles: ['服务顾问'] }) : undefined))
  await signInAs(cast.serviceAdvisor)
  expect(useUserStore().digitalMarketingRole).toBe('NONE')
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

test.each([
  ['is there when their user is back', cast.stationManager, ['for the next page', 'for the next page']],
  ['never reaches another user', cast.salesperson, [undefined, undefined]],
])('what waiting pages have left for each other %s', async (_, next, found) => {
  await signInAs(cast.stationManager)
  const user = useUserStore()
  const handOvers = (['switchOrg', 'signOut'] as const).map(until =>
    stored<string>(`until ${until}`, { until }),
  )
  for (const one of handOvers) one.set('for the next page')
  waitingPages.push(createPage(0, { meta: { view: 'i' } } as never))
  onTestFinished(() => void waitingPages.splice(0))
  user.endSession()
  expect([kept.token.get(), kept.menusList.get()]).toEqual([undefined, undefined])
  await user.setUp({ org: { id: next.orgId } as OrgRecord, ROUTE_URL: 'SWITCHORG' }, person(next).session)
  expect(handOvers.map(one => one.get())).toEqual(found)
})

test('pages that wait are still drawn for their user, until somebody else comes', async () => {
  await signInAs(cast.stationManager)
  const user = useUserStore()
  user.SET_ROLELIST(['mine'])
  waitingPages.push(createPage(0, { meta: { view: 'i' } } as never))
  onTestFinished(() => void waitingPages.splice(0))
  user.endSession()
  expect([user.token, user.roleList]).toEqual(['', ['mine']])
  await user.setUp({ org: otherOrg, ROUTE_URL: 'SWITCHORG' }, person(cast.salesperson).session)
  expect(user.roleList).not.toContain('mine')
})

test('no page of the former organisation waits for a user whose session ends in the midst of a switch', async () => {
  await signInAs(cast.stationManager)
  stackPages.push(createPage(0, { path: '/pages/index', meta: {} } as never))
  intercept(url => {
    if (url.includes('common/resource')) return Response.json({ code: 101022 }, { status: 401 })
  })
  const switching = useUserStore().startSwitchOrgReq({ org: otherOrg, ROUTE_URL: 'SWITCHORG' })
  await refused(switching, 101022)
  expect([kept.token.get(), waitingPages]).toEqual([undefined, []])
})

test('a session that has ended before its first page shows leaves the next user nothing', async () => {
  await signInAs(cast.stationManager)
  const user = useUserStore()
  const draft = stored<string>('draft', { until: 'signOut' })
  draft.set('mine')
  await user.QUIT_LOGIN({ pagesWait: true })
  await user.setUp({ org: otherOrg, ROUTE_URL: 'SWITCHORG' }, person(cast.salesperson).session)
  expect(draft.get()).toBeUndefined()
})

test('a token without its user, as an iPhone has it after the app was installed again, ends at the start', () => {
  kept.token.set('left')
  useUserStore().restore()
  expect([useUserStore().token, kept.token.get()]).toEqual(['', undefined])
})

const org = { id: cast.stationManager.orgId, userId: cast.stationManager.userId } as OrgRecord
const parts = () => {
  const { employeeInfo, roleList, settings, menusList, getsPushes } = useUserStore()
  return [employeeInfo?.name, roleList[0], settings?.organizationId, menusList.length > 0, getsPushes]
}

test('what a sign-in failed to bring comes later', async () => {
  let isBroken = true
  intercept(url => {
    if (isBroken && !url.includes('resource')) return Response.json({}, { status: 500 })
  })
  const user = useUserStore()
  const { session } = person(at(cast.stationManager, orgs.socialStation))
  await user.setUp({ org: otherOrg, ROUTE_URL: 'SWITCHORG' }, session)
  expect(parts()).toEqual([undefined, undefined, undefined, true, false])
  isBroken = false
  await user.loadMissing()
  expect(parts()).toEqual(['吴志强', '站长', 13, true, true])
})

test.each([
  ['fails to register', () => Promise.reject(new Error('offline')), true],
  ['answers nothing', () => new Promise<never>(() => {}), false],
])('a phone that %s for pushes holds up nothing else', async (what, answer, isHeard) => {
  const { useUserStore: useStore } = await vi.importActual<typeof import('./user')>(`./user?${what.length}`)
  vi.mocked(pushClientId).mockImplementationOnce(answer)
  vi.useFakeTimers({ toFake: ['setTimeout'] })
  const user = useStore()
  await user.setUp({ org, ROUTE_URL: 'SWITCHORG' }, person(cast.stationManager).session)
  for (const _ of [1, 2]) await Promise.all([user.loadMissing(), vi.advanceTimersByTimeAsync(10_000)])
  expect([user.isLoadingMissing, user.getsPushes]).toEqual([false, isHeard])
})

test('an app that ends while it switches the organisation goes on in the new one', async () => {
  const user = useUserStore()
  await user.setUp({ org, ROUTE_URL: 'SWITCHORG' }, person(cast.stationManager).session)
  const former = user.menusList
  const asked = vi.fn()
  intercept(url => {
    if (!url.includes('resource') || asked.mock.calls.length) return
    asked()
    return new Promise(() => {})
  })
  void user.startSwitchOrgReq({ org: otherOrg, ROUTE_URL: 'SWITCHORG' })
  await expect.poll(() => asked.mock.calls.length).toBe(1)

  setActivePinia(createPinia())
  const restarted = useUserStore()
  restarted.restore()
  expect([restarted.userData!.orgId, restarted.menusList]).toEqual([13, []])
  await restarted.loadMissing()
  expect(restarted.menusList).not.toEqual([])
  expect(restarted.menusList).not.toEqual(former)
})

test.each([
  ['the next user has signed in', (user: ReturnType<typeof useUserStore>) => user.signIn(Promise.resolve())],
  ['its page was left', async (user: ReturnType<typeof useUserStore>) => user.giveUpSignIn()],
])('a slow sign-in signs nobody in once %s', async (_, meanwhile) => {
  const answer = holdUp(/chooseOrg/)
  const user = useUserStore()
  const { ticket } = signInAnswer(users.get(cast.stationManager.userId)!)
  const signingIn = user.handleChooseOrg({ org, ticket })
  await meanwhile(user)
  answer()
  await expect(signingIn).rejects.toEqual({ hasSignedOut: true })
  expect(kept.token.get()).toBeUndefined()
})

test('a sign-out without a network reaches the server after the app has started again', async () => {
  await signInAs(cast.salesperson)
  const headers = { Authorization: `Bearer ${useUserStore().token}` }
  const isOver = () => getRoles(undefined, { login: false, headers }).catch(error => error.code)
  let isOffline = true
  intercept(url => {
    if (isOffline && url.includes('logout')) throw new Error('offline')
  })
  useUserStore().endSession()
  await flushPromises()
  expect(kept.endedToken.get()).toBeDefined()

  isOffline = false
  setActivePinia(createPinia())
  useUserStore().restore()
  await expect.poll(isOver).toBe(101022)
  await expect.poll(() => kept.endedToken.get()).toBeUndefined()
})
