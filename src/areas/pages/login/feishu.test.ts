/*
 * Mounts the Feishu sign-in page with the query that a test backend sends back, and checks who
 * gets signed in, to which organisation, and where the router ends. `answerFor` obtains a code for
 * a user. `comeBack` also records the authorisation before mounting, as if this browser had asked
 * for it, while `arrive` adds no such record. That record decides whether a code signs the user in
 * or the page asks the platform anew through `location.replace`.
 */
import { flushPromises } from '@vue/test-utils'
import { beforeEach, describe, expect, it, onTestFinished, vi, type MockInstance } from 'vitest'
import { FeishuOauth } from '@/api/login'
import { storage } from '@/device/storage'
import { mountPage, testRouter } from '@/testing/page'
import { backend, loseAnswer } from '@server/testing'
import Feishu from './feishu.vue'
import { keepAuthorisation, routeOf } from './feishuLink'

// Just the first "@" turns into "&", so the one in b=x@y survives. A route without "?" gets one
// before `from`; an empty state stays empty.
it.each([
  ['', ''],
  ['/pages/index', '/pages/index?from=feishu'],
  ['/pages/a?id=7@orgId=13', '/pages/a?id=7&orgId=13&from=feishu'],
  ['/pages/a?id=7@b=x@y', '/pages/a?id=7&b=x@y&from=feishu'],
])('reads the page out of the state %j', (state, route) => expect(routeOf(state)).toBe(route))

/** The query with which the platform sends a user back. */
async function answerFor(userId: number, state: string) {
  const { h5AuthenticationUrl } = await FeishuOauth({ appCode: 'shop', pcState: state, h5State: state })
  // Cuts the address down to what follows ApiPrefix, which the test backend can serve itself;
  // `userId` picks the user who comes back.
  const page = h5AuthenticationUrl.replace(/.*ApiPrefix/, '')
  const back = await backend.request(`${page}&userId=${userId}`)
  return Object.fromEntries(new URLSearchParams(back.headers.get('Location')!.split('?')[1]))
}

async function comeBack(userId: number, state: string) {
  const query = await answerFor(userId, state)
  keepAuthorisation({ state, again: false })
  return mountPage(Feishu, query)
}

const several = 104
const orgId = () => storage.get('userData').orgId

describe('the organisation to sign in to', () => {
  it.each([
    ['the only one', 101, '/pages/a', 11],
    ['the one with the second number of the route', several, '/pages/a?id=7@orgId=13', 13],
  ])('is %s', async (_, userId, state, chosen) => {
    const page = await comeBack(userId, state)
    await expect.poll(() => testRouter.currentRoute.value.fullPath).toBe(routeOf(state))
    expect(orgId()).toBe(chosen)
    expect(page.find('[role=dialog]').exists()).toBe(false)
  })

  // 13 is an organisation of this user, but as the first number of the route it doesn't count. 14
  // stands in the right place but is disabled, which adds a toast to the question.
  it.each([
    ['no number', '/pages/a', ''],
    ['one number', '/pages/a?id=13', ''],
    ['a number that no organisation has', '/pages/a?id=7@orgId=99', ''],
    ['a disabled organisation', '/pages/a?id=7@orgId=14', '该账号已被禁用,请联系管理员'],
  ])('is asked for when the route names %s', async (_, state, toast) => {
    const page = await comeBack(several, state)
    await page.shows('请选择您要切换的公司')
    expect(page.text()).toContain(toast)
    await page.findAll('button.org')[1].trigger('click')
    await expect.poll(() => testRouter.currentRoute.value.fullPath).toBe(routeOf(state))
    expect(orgId()).toBe(13)
  })

  it.each([
    [107, '该账号已被禁用,请联系管理员'],
    [108, '您现已离职该公司,暂不允许操作此公司数据!'],
    [109, '未分配组织，请联系管理员!'],
  ])('is none for user %i', async (userId, toast) => {
    const page = await comeBack(userId, '/pages/a')
    await page.shows(toast)
    expect(storage.get('Token')).toBe('')
  })
})

describe('a code that this browser did not ask for', () => {
  let leave: MockInstance<typeof location.replace>
  // `void` keeps the mock from being returned: Vitest would run a returned function as clean-up
  // after the test.
  beforeEach(() => void (leave = vi.spyOn(location, 'replace').mockImplementation(() => {})))
  async function arrive(query: Record<string, string>) {
    const page = await mountPage(Feishu, query)
    await flushPromises()
    return page
  }

  it('signs nobody in; the platform is asked instead, once', async () => {
    const state = '/pages/a'
    // No authorisation is on record, so this code signs nobody in although the backend issued it.
    // The extra category must outlast the trip to the platform.
    const forged = { ...(await answerFor(101, state)), defaultCategoryId: '19' }
    await arrive(forged)
    await expect.poll(() => leave.mock.calls.length).toBe(1)
    expect(storage.get('Token')).toBe('')

    // A code that this browser has asked for signs the user in, and the category of the link is kept.
    await arrive(await answerFor(102, state))
    await expect.poll(() => storage.get('userData').userId).toBe(102)
    expect(storage.get('defaultCategoryId')).toBe('19')
  })

  // In the second row the code is one that was asked for, and the sign-in request itself fails.
  // Either way the page waits for the tap instead of leaving by itself.
  it.each([
    [
      'the platform cannot be asked',
      /authentication\/url/,
      () => arrive({ appCode: 'shop', state: '/pages/a' }),
    ],
    ['its answer gets lost', /thirdParty\/login/, () => comeBack(101, '/pages/a')],
  ])('gives way to another try when %s', async (_, address, open) => {
    loseAnswer(address)
    const page = await open()
    await page.shows('重试')
    expect(leave).not.toHaveBeenCalled()
    await page.tap('重试')
    await expect.poll(() => leave.mock.calls.length).toBe(1)
  })

  it('is not asked for by a browser that would forget it', async () => {
    vi.spyOn(console, 'error').mockImplementation(() => {})
    // Without it the page can't record that it asked, and would not recognise the answer later, so
    // it stays and offers another way to sign in.
    vi.stubGlobal('sessionStorage', undefined)
    onTestFinished(() => void vi.unstubAllGlobals())
    const page = await arrive(await answerFor(101, '/pages/a'))
    await page.shows('无法保存登录信息')
    expect(leave).not.toHaveBeenCalled()
    expect(page.text()).toContain('其他登录方式')
  })

  it('leaves the page of its link to whoever signs in another way', async () => {
    loseAnswer(/authentication\/url/)
    const page = await arrive({ appCode: 'shop', state: '/pages/a' })
    await page.shows('重试')
    await page.tap('其他登录方式')
    expect(testRouter.currentRoute.value.path).toBe('/pages/login/index')
    expect(storage.get('linkedPage')).toBe('/pages/a?from=feishu')
  })

  it('is not chased for ever when the platform changes the state', async () => {
    await arrive(await answerFor(101, '/pages/a'))
    await expect.poll(() => leave.mock.calls.length).toBe(1)
    // The state differs from the one the first arrival asked with. Asking again here could go
    // round in circles, so the count stays at 1.
    await arrive(await answerFor(101, '/pages/b'))
    expect(leave).toHaveBeenCalledTimes(1)
  })
})
