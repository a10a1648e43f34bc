/*
 * Drives the sign-in page through its inputs and buttons against a test backend, and reads the
 * results from the page, the router, the storage and the toasts. `openForm` carries a form to the
 * point where a valid PIN is filled in. Several tests then make a request fail and submit the
 * unchanged form again, which shows when an earlier answer or PIN may serve twice and when a fresh
 * sign-in is due. Others cover input, autocomplete, country names and the language of messages.
 */
import { flushPromises } from '@vue/test-utils'
import { expect, it, onTestFinished, vi } from 'vitest'
import { clientTag, wechatAuth } from '@/api/login'
import { carrierSignIn } from '@/device/carrierSignIn'
import { simulate } from '@/device/platform'
import { storage } from '@/device/storage'
import { setLanguage } from '@/locale'
import { shownToast } from '@/runtime/feedback'
import { mountPage, testRouter } from '@/testing/page'
import { tidyNumbers } from '@/utils/tidyNumbers'
import { breakDown, intercept, lastPin, loseAnswer, puzzleAnswer, requestPin } from '@server/testing'
import Login from './login.vue'

const phone = '13800138003'

/** The form with a number and the PIN that was sent there. */
async function openForm(loginType: string) {
  const page = await mountPage(Login, { loginType })
  await page.get('input[type=tel]').setValue(phone)
  await page.get('.get-pin').trigger('click')
  await flushPromises()
  // Takes the place of solving the slide puzzle by hand. The toast is awaited next, because
  // `lastPin` can read the PIN once it has been sent.
  page.findComponent({ name: 'slideVerification' }).vm.$emit('success', await puzzleAnswer(phone))
  await page.shows('验证码已发送')
  await page.get('[placeholder=请输入验证码]').setValue(await lastPin(phone))
  return page
}

it('takes the number in wide digits, as a Chinese keyboard may write it', async () => {
  // `tidyNumbers` returns the function that ends its work, so later tests are left alone.
  onTestFinished(tidyNumbers())
  const page = await mountPage(Login, { loginType: 'password' })
  const box = page.get<HTMLInputElement>('input[type=tel]')
  await box.setValue('１３８００１３８００３')
  await box.trigger('change')
  expect(box.element.value).toBe(phone)
})

it.each([
  ['verification', ['tel-national', 'one-time-code']],
  ['password', ['username', 'current-password']],
  ['forgotPassword', ['username', 'one-time-code', 'new-password']],
])('tells the password manager what the form %s asks for', async (loginType, kinds) => {
  const page = await mountPage(Login, { loginType })
  expect(page.findAll('form input').map(input => input.attributes('autocomplete'))).toEqual(kinds)
})

it('signs in to the organisation of last time, unless it has closed to the user', async () => {
  // The stored record calls 14 valid although it has closed, so the server's word has to win; the
  // user ends up in 11.
  storage.set('org_104', { id: 14, name: 'disabled since', valid: true, workStatus: true })
  const page = await openForm('verification')
  await page.get('[role=checkbox]').trigger('click')
  // Choosing the organisation fails once, after the PIN was accepted. `signIn` keeps that answer,
  // so the second submit goes straight to choosing again.
  breakDown(/chooseOrg/, 1)
  await page.get('form').trigger('submit')
  await expect.poll(() => page.get('[role=status]').text()).toContain('登录失败')
  await page.get('form').trigger('submit') // the same PIN still works
  await expect.poll(() => testRouter.currentRoute.value.path).toBe('/pages/index')
  expect(storage.get('org_104').id).toBe(11)
  expect(storage.get('userData').orgId).toBe(11)
  expect(storage.get('menusList')).toBeInstanceOf(Array)
})

it('binds an identity without an account to the number that the PIN proves, and enters', async () => {
  const openid = 'demo-wechat-new'
  const ask = () =>
    wechatAuth({
      openid,
      accessToken: `${openid}-token`,
      expiresIn: 7200,
      refreshToken: '',
      clientTag,
      orgId: '',
    })
  // `undefined` shows that the identity has no account yet; the same question at the end finds one
  // with the phone number.
  expect(await ask()).toBeUndefined()
  const page = await mountPage(Login, { isLogin: '0', loginType: 'wechat', openid })
  await page.get('input[type=tel]').setValue(phone)
  await page.get('[placeholder=请输入验证码]').setValue(await requestPin('login', phone))
  await page.get('form').trigger('submit')
  await expect.poll(() => testRouter.currentRoute.value.path).toBe('/pages/index')
  expect(await ask()).toMatchObject({ additional_user: { phone } })
})

it('signs in anew when the server no longer takes the ticket of the last try', async () => {
  const page = await openForm('verification')
  await page.get('[role=checkbox]').trigger('click')
  const message = '登录已过期，请重新登录'
  let signIns = 0
  intercept(url => {
    if (url.includes('phone-pin-login')) signIns++
    // Refuses while there has been a single sign-in. If the form reused its kept answer, `signIns`
    // would stay at 1 and the next try would fail too; a second sign-in brings it to 2 and lets
    // the choice through.
    if (url.includes('chooseOrg') && signIns < 2)
      return Response.json({ code: 101050, message }, { status: 400 })
  })
  await page.get('form').trigger('submit')
  await expect.poll(() => page.get('[role=status]').text()).toContain(message)
  await page.get('form').trigger('submit')
  await expect.poll(() => testRouter.currentRoute.value.path).toBe('/pages/index')
})

it.each([
  ['verification', /phone-pin-login/, '登录失败', () => testRouter.currentRoute.value.path, '/pages/index'],
  [
    'forgotPassword',
    /reset-password/,
    '重置密码失败',
    () => shownToast.value?.message,
    '密码已重置，请重新登录',
  ],
])(
  'takes the same PIN again in the form %s after a lost answer',
  async (form, address, failure, seen, end) => {
    const page = await openForm(form)
    if (form === 'verification') await page.get('[role=checkbox]').trigger('click')
    else await page.get('[placeholder=请输入新密码]').setValue('Nieuw2027x')
    // Here the request that carries the PIN gets no answer, so the form has nothing to reuse and
    // sends the same PIN a second time, which the backend has to take.
    loseAnswer(address)
    await page.get('form').trigger('submit')
    await expect.poll(() => page.get('[role=status]').text()).toContain(failure)
    await page.get('form').trigger('submit')
    await expect.poll(seen).toBe(end)
  },
)

it('asks again for the country codes that have failed to load, once they are looked for', async () => {
  const recover = breakDown(/NATION_CODE/)
  const page = await mountPage(Login)
  // The list failed while the page was mounted; opening it now has to trigger a new request.
  recover()
  await page.get('.nation').trigger('click')
  await page.shows('+852 香港')
  await page.get('input[type=search]').setValue('香港')
  // Waits until the search has filtered the list, so that the first option is Hong Kong.
  await expect.poll(() => page.text()).not.toContain('+81 日本')
  await page.findAll('[role=option]')[0].trigger('click')
  expect(page.get('.nation').text()).toBe('+852')
})

it('names the countries in the language that the user has changed to', async () => {
  onTestFinished(() => setLanguage('zh-Hans'))
  const page = await mountPage(Login)
  // Changed after mounting, so names kept from the first language would show up here.
  await setLanguage('en')
  await page.get('.nation').trigger('click')
  await page.shows('+81 Japan')
})

it('says in the language of the app that the security check failed to load', async () => {
  onTestFinished(() => setLanguage('zh-Hans'))
  breakDown()
  const page = await mountPage(Login, { loginType: 'verification' })
  await setLanguage('en')
  await page.get('input[type=tel]').setValue(phone)
  await page.get('.get-pin').trigger('click')
  await expect.poll(() => shownToast.value?.message).toBe('The security check could not be loaded')
})

it('says that the sign-in by the SIM card has failed, without the server’s words too', async () => {
  simulate({ platform: 'android', simNumber: phone })
  const close = vi.spyOn(carrierSignIn, 'close')
  // The SIM's part succeeds with made-up tokens, so the failure comes from the lost answer of the
  // server.
  vi.spyOn(carrierSignIn, 'choose').mockResolvedValueOnce({ openid: 'x', access_token: 'x' })
  const page = await mountPage(Login)
  loseAnswer(/oneKey/)
  await page.get('[aria-label=本机号码一键登录]').trigger('click')
  await expect.poll(() => shownToast.value?.message).toBe('登录失败，请稍后再试')
  expect(close).toHaveBeenCalled()
})
