/*
 * Checks the user's own tab, the referral code and the approval of a login on another screen.
 * Tests sign in one of the cast, mount a view and press its rows or buttons by name, then look at
 * the page, the stored token, the requests sent or the screen that the server keeps. The scan
 * tests depend on order: `scannedCode` is set before the page is mounted, since the code in the
 * query alone is not accepted.
 */
import { flushPromises } from '@vue/test-utils'
import { afterEach, expect, test, vi } from 'vitest'
import { cast } from '@server/core/cast'
import { backend, intercept, loseAnswer, signInAs } from '@server/testing'
import { storage } from '@/device/storage'
import { hushboxDeviceBinding } from '@/features/recorder/deviceBinding'
import { childView } from '@/runtime/childView'
import { mountPage, testRouter, type Page } from '@/testing/page'
import { link } from '@/utils/encrypt'
import Code from './code.vue'
import Me from './index.vue'
import Scan from './scan.vue'
import { scannedCode } from './scannedCode'

/**
 * Matches the beginning of the text, so a row may show more behind its name. The first match is
 * clicked, and the promises that the click starts are settled before the caller goes on.
 */
async function tap(page: Page, name: string) {
  await page
    .findAll('button, .van-cell')
    .find(one => one.text().startsWith(name))!
    .trigger('click')
  await flushPromises()
}
const toast = (page: Page) => page.find('[role=status]').text()

// Both refs live outside the pages and would carry their values into the next test.
afterEach(() => {
  childView.value = undefined
  hushboxDeviceBinding.value = undefined
})

// A role with two names shows both on the tab, but only the first on the referral.
test.each([
  [cast.provinceManager, ['店长', '销售顾问'], ['店长']],
  [cast.salesperson, ['销售顾问'], ['销售顾问']],
  [cast.serviceAdvisor, [], []],
])('$name has the badges $1, and $2 on the referral', async (actor, onTab, onReferral) => {
  await signInAs(actor)
  for (const [view, badges] of [
    [Me, onTab],
    [Code, onReferral],
  ] as const) {
    expect((await mountPage(view)).findAll('.tag').map(tag => tag.text())).toEqual(badges)
  }
})

test('the customer service gets the encrypted user id as it stands', async () => {
  await signInAs(cast.serviceAdvisor)
  vi.spyOn(link, 'RSA').mockImplementation(async text => `a+${text}/=`)
  await tap(await mountPage(Me), '客服与帮助')
  expect(childView.value?.address).toMatch(
    /\?channelKey=[\da-f]{32}&init=1&channelType=2&thirdId=a\+101\/=&username=13800138000$/,
  )
})

test('the device row follows the binding', async () => {
  await signInAs(cast.serviceAdvisor)
  const page = await mountPage(Me)
  expect(page.get('.avatar').text()).toBe('林')
  expect(page.text()).toContain('未绑定')
  // The binding changes after the page is mounted, so the row has to react to it without loading
  // anew.
  hushboxDeviceBinding.value = { status: 'bound' }
  await flushPromises()
  expect(page.text()).not.toContain('未绑定')
})

test('deleting the account signs out, once confirmed, and claims no more', async () => {
  await signInAs(cast.serviceAdvisor)
  const page = await mountPage(Me)
  await tap(page, '注销账号')
  // Cancelling must leave the token alone, which is why it is checked before the second, confirmed
  // attempt.
  await tap(page, '取消')
  expect(storage.get('Token')).toBeTruthy()
  await tap(page, '注销账号')
  await tap(page, '确定')
  expect(toast(page)).toBe('已退出登录，请联系管理员注销账号')
  expect(storage.get('Token')).toBe('')
  await expect.poll(() => testRouter.currentRoute.value.path).toBe('/pages/login/index')
})

// Slashes and question marks are escaped so that they can't split the address, and a text that is
// escaped already is escaped once more, `%3D` becoming `%253D`, to arrive just as it was scanned.
// Escaping leaves `..` unchanged, and it would climb a level in the path, so it is refused without
// any request.
test.each([
  ['a/../b?c', 'a%2F..%2Fb%3Fc', '授权成功'],
  ['YWJj%3D%3D', 'YWJj%253D%253D', '授权成功'],
  ['..', '', '二维码无效'],
])('the scanned text "%s" is one part of the address, or refused', async (qrId, part, message) => {
  await signInAs(cast.serviceAdvisor)
  const asked: unknown[] = []
  intercept((url, { body }) => {
    // Keeps what follows `qrCode/` in the address, together with the parsed body, or `undefined`
    // where there is none.
    asked.push([url.replace(/.*qrCode\//, ''), body && JSON.parse(String(body))])
    return new Response('')
  })
  scannedCode.set(qrId)
  const page = await mountPage(Scan, { qrId })
  await tap(page, '确认授权')
  // The first request reports the scan, with the raw text in its body and the escaped one in its
  // address. The second confirms it and has no body.
  const scanned = [`${part}/1`, { qrId, status: 1 }]
  expect(asked).toEqual(part ? [scanned, [`${part}/iKorvel/confirm?qrId=${part}`, undefined]] : [])
  expect(toast(page)).toBe(message)
})

/**
 * The server names the new screen in the query of its `Location` header. `text` fetches that same
 * screen again at each call, so it tells the present state.
 */
async function newScreen() {
  const query = (await backend.request('/development/screen')).headers.get('Location')!
  const text = async () => (await backend.request(`/development/screen${query}`)).text()
  return { qrId: query.split('=')[1], text }
}

test('another screen is signed in though the answer gets lost, and a failure says so', async () => {
  await signInAs(cast.serviceAdvisor)
  const { qrId, text } = await newScreen()
  scannedCode.set(qrId)
  const page = await mountPage(Scan, { qrId })
  loseAnswer(/confirm/)
  // The first confirmation gets no answer and must say so; tapping again has to succeed for the
  // same code.
  for (const message of ['操作失败：没有收到答复', '授权成功']) {
    await tap(page, '确认授权')
    await expect.poll(() => toast(page)).toBe(message)
  }
  expect(await text()).toContain('已登录 林晓航')
})

// The code is in the query, but nothing was put into `scannedCode`. So the page offers no button,
// and the screen goes on waiting.
test("a link signs its reader in at nobody's screen", async () => {
  await signInAs(cast.serviceAdvisor)
  const { qrId, text } = await newScreen()
  expect((await mountPage(Scan, { qrId })).text()).not.toContain('确认授权')
  expect(await text()).toContain('等待扫码')
})

test('a referral without its code, which a bad line kept away, is neither saved nor shared', async () => {
  await signInAs(cast.salesperson)
  // `doMock` affects imports made after it. The page therefore has to import the library again on
  // 重试 to get the real one, once the mock is removed.
  vi.doMock('qrcode', () => ({ toDataURL: () => Promise.reject(new Error('line is down')) }))
  const page = await mountPage(Code)
  await page.shows('重试')
  expect(page.text()).not.toContain('保存图片')
  vi.doUnmock('qrcode')
  await tap(page, '重试')
  await page.shows('保存图片')
  expect(page.get('[alt=推荐二维码]').attributes('src')).toMatch(/^data:image/)
})
