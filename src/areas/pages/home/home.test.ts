/*
 * Mounts the whole home page against the test server and checks what a user sees as organisations,
 * roles, months and sessions change. Most tests enter an organisation first, then mount the page,
 * then cause a change through the event bus, the store or a simulated absence. Answers are held
 * back or replaced where the order of arrival matters. Polling waits for a state to come, while a
 * plain expectation after flushing checks that it has stayed.
 */
import { flushPromises } from '@vue/test-utils'
import { afterEach, expect, test, vi } from 'vitest'
import { h } from 'vue'
import { at, cast, orgs, type Actor } from '@server/core/cast'
import { endAllSessions } from '@server/core/session'
import { moveCredit } from '@server/office/wallet'
import { intercept, signInAs } from '@server/testing'
import type { OrgRecord } from '@/api/login'
import Home from '@/areas/pages/index.vue'
import { embedPage } from '@/device/embeddedPage'
import { EventBus } from '@/runtime/emitter'
import { useUserStore } from '@/store/modules/user'
import { lookElsewhere, mountPage } from '@/testing/page'
import WebPageLayer from './WebPageLayer.vue'

// With spy, the real functions still run, but a single test can replace one of them.
vi.mock('@/device/embeddedPage', { spy: true })

// The tabs of other areas are loaded by themselves.
afterEach(() => vi.dynamicImportSettled())

/** Enters an organisation, like the sign-in and the organisation drawer. */
async function enter(actor: Actor) {
  // Signing in must come first, because it brings the user data that the next lines read.
  await signInAs(actor)
  const user = useUserStore()
  const [{ orgCategoryId }] = user.userData!.categorys
  user.SET_ORG({ id: actor.orgId, orgCategoryId } as OrgRecord)
  return user
}

test('figures that come after a switch of the organisation are those of the new one', async () => {
  await enter(cast.stationManager)
  // The first request for the statistics will get 1, the second 2.
  const counts = [1, 2].map(pendingCount => Response.json({ data: { pendingCount } }))
  let release = () => {}
  const held = new Promise<void>(resolve => (release = resolve))
  intercept(async url => {
    if (!url.includes('my-statistics')) return
    const answer = counts.shift()
    // After the first request one answer is left, so that request waits. The second leaves none
    // and is answered at once, which lets the old figure arrive last.
    if (counts.length) await held
    return answer
  })
  const page = await mountPage(Home)
  await enter(at(cast.stationManager, orgs.socialStation))
  EventBus.emit('switchOrgSuccess')
  const todos = () => page.get('[aria-label=我的待办]').text()
  await expect.poll(todos).toContain('2新')
  release()
  await flushPromises()
  // The late answer for the former organisation must not replace the 2.
  expect(todos()).toContain('2新')
})

test('the figures are those of now whenever the user comes back, also in a new month', async () => {
  // Months count from 0, so this is 30 November, ten minutes before midnight. The later time is
  // ten minutes into December.
  vi.setSystemTime(new Date(2026, 10, 30, 23, 50))
  await enter(cast.headquarters)
  const page = await mountPage(Home)
  const wallet = () => page.get('[aria-label=我的钱包]').text()
  await expect.poll(wallet).toMatch(/11月账单.*341,500元/)
  await lookElsewhere(() => moveCredit(cast.headquarters.orgId, -1500, '授信支付'))
  // 341,500 less the 1,500 moved during the absence.
  await expect.poll(wallet).toContain('340,000元')
  await lookElsewhere(() => vi.setSystemTime(new Date(2026, 11, 1, 0, 10)))
  await expect.poll(wallet).toContain('12月账单 支出¥ 0 ')
})

test('no figure is told before it is there', async () => {
  await enter(cast.salesperson)
  let isHeld = true
  // A promise that never settles keeps the statistics pending for the whole test.
  intercept(url => (isHeld && /statistics/i.test(url) ? new Promise(() => {}) : undefined))
  const page = await mountPage(Home)
  await vi.dynamicImportSettled()
  const chosenTab = () => page.get('.tab-strip [role=tab]').text()
  // Compared in full, so a number next to the tab's title would fail here.
  expect(chosenTab()).toBe('首呼待办')
  await page.get('nav [role=tab]:nth-child(2)').trigger('click')
  await flushPromises()
  expect(page.get('[aria-label=我的钱包]').text()).toContain('支出¥ -')
})

test('a role that the sign-in failed to bring still brings its tabs', async () => {
  const user = await enter(cast.salesperson)
  // Set before mounting, so the page starts without the tabs of the role and must add them when
  // the role list arrives.
  user.digitalMarketingRole = 'NONE'
  const page = await mountPage(Home)
  const tabs = () => page.texts('[role=tab]')
  expect(tabs()).not.toContain('待办')
  await user.getRoleList()
  await expect.poll(tabs).toContain('待办')
})

test('who comes to an organisation without the tab in sight sees the workbench', async () => {
  const user = await enter(cast.branchHead)
  const page = await mountPage(Home)
  const chosen = () => page.get('[role=tab][aria-selected=true]').text()
  await page.get('[role=tab]:nth-of-type(2)').trigger('click')
  expect(chosen()).toBe('消息')
  // The role changes while the messages tab is chosen, and the event then makes the page look at
  // its tabs again.
  user.digitalMarketingRole = 'SALER'
  EventBus.emit('switchOrgSuccess')
  await expect.poll(chosen).toBe('工作台')
})

test('who starts the assistant where the usual one is missing chooses another', async () => {
  const user = await enter(cast.salesperson)
  // Each assistant gets a suffix, so none still has the name that the start button looks for.
  const renamed = user.userData!.categorys.map(one => ({ ...one, aiAgentName: `${one.aiAgentName}（试用）` }))
  user.userData = { ...user.userData!, categorys: renamed }
  const page = await mountPage(Home)
  const button = () => page.findAll('button').find(one => one.text() === '立即体验')
  await expect.poll(button).toBeTruthy()
  await button()!.trigger('click')
  // Instead of opening an assistant directly, the button leads to the dialog with the renamed
  // ones.
  await expect.poll(() => page.get('[role=dialog][aria-label=AI助手]').text()).toContain('产品顾问（试用）')
})

test.each([
  ['with its organisation', 'switchOrgSuccess'],
  ['with its session', 'memberBack'],
  ['for the tab that another page leads to', 'switchTabToPending'],
] as const)('a web page that lies over the tabs goes %s', async (_, event) => {
  await enter(cast.serviceAdvisor)
  const page = await mountPage(Home)
  // The request for the code never ends, so the layer is open but still waiting when the event
  // arrives.
  intercept(url => (url.includes('sso/code') ? new Promise(() => {}) : undefined))
  await page.get('.device').trigger('click')
  expect(page.find('.web-page').exists()).toBe(true)
  EventBus.emit(event)
  await flushPromises()
  expect(page.find('.web-page').exists()).toBe(false)
})

test('a web page with a title bar of its own has the app’s until it has loaded', async () => {
  let load = () => {}
  // Replaces one embedding only and keeps its loaded callback, so the test decides when the page
  // has loaded.
  vi.mocked(embedPage).mockImplementationOnce((_place, _address, { loaded }) => {
    load = loaded!
    return { send() {}, remove() {} }
  })
  // An empty loading title here goes with a page that brings its own title bar.
  const layer = await mountPage(() => h(WebPageLayer, { page: { loading: '', address: '/page' } }))
  await vi.dynamicImportSettled()
  const canLeave = () => layer.find('[aria-label=返回]').exists()
  expect(canLeave()).toBe(true)
  load()
  await flushPromises()
  expect(canLeave()).toBe(false)
})

// The first answer reports its error in the body with HTTP status 200, the second by status 500.
// They carry their text in different fields, and both texts must reach the user.
test.each([
  [Response.json({ code: 500, msg: '繁忙' }), '获取SSO码异常提示：繁忙'],
  [Response.json({ message: '稍后再试' }, { status: 500 }), '提示：稍后再试'],
])('without a code for its page the recorder says why, and the home page stays', async (answer, said) => {
  await enter(cast.serviceAdvisor)
  const page = await mountPage(Home)
  intercept(url => (url.includes('sso/code') ? answer : undefined))
  await page.get('.device').trigger('click')
  await expect.poll(() => page.get('[role=status]').text()).toBe(said)
  expect(page.find('.web-page').exists()).toBe(false)
})

test('who opens the recorder after the end of the session is told of that, and of nothing else', async () => {
  await enter(cast.serviceAdvisor)
  const page = await mountPage(Home)
  // Ended only after mounting, so the page has been entered with a valid session and the click
  // meets the expired one.
  endAllSessions()
  await page.get('.device').trigger('click')
  const said = () => page.get('[role=status]').text()
  await expect.poll(said).toBeTruthy()
  // Gives a second message time to replace the first before the exact comparison.
  await flushPromises()
  expect(said()).toBe('登录已失效，请重新登录')
})
