import { expect, it } from 'vitest'
import { clientTag, getVerifyPicture, PWLogin } from '@/api/login'
import { mountPage } from '@/testing/page'
import { password as cipher } from '@/utils/encrypt'
import { cast } from '@server/core/cast'
import { http, intercept, lastPin, puzzleAnswer, signInAs } from '@server/testing'
import Password from './password.vue'

const { phone } = cast.serviceAdvisor

async function openPopup() {
  await signInAs(cast.serviceAdvisor)
  const page = await mountPage(Password)
  const fill = (placeholder: string, text: string) => page.get(`[placeholder=${placeholder}]`).setValue(text)
  return {
    page,
    fill,
    async askForPin(mistake = 0) {
      await page.tap('获取验证码')
      await page.shows('请完成安全验证')
      const answer = (await puzzleAnswer(phone)) + mistake
      page.findComponent({ name: 'slideVerification' }).vm.$emit('success', answer)
    },
    async confirm(first: string, second = first) {
      await fill('请输入新密码', first)
      await fill('请再次输入新密码', second)
      await page.tap('确认')
    },
  }
}

async function signInWith(newPassword: string) {
  await getVerifyPicture({ username: phone })
  const captcha = await puzzleAnswer(phone)
  return PWLogin({ phone, nationCode: '+86', captcha, password: await cipher.RSA(newPassword), clientTag })
}

it('sets the new password once both entries agree', async () => {
  const { page, fill, askForPin, confirm } = await openPopup()
  expect(page.get<HTMLInputElement>('[autocomplete=username]').element.value).toBe(phone)
  await askForPin()
  await page.shows('验证码已发送')
  await fill('请输入验证码', await lastPin(phone))

  await confirm('Nieuw2027x', 'Nieuw2027y')
  expect(page.get('[role=alert]').text()).toBe('两次输入的密码不一致')
  await expect(signInWith('Nieuw2027x')).rejects.toMatchObject({ message: expect.any(String) })

  await confirm('short')
  await page.shows('新密码需 8 到 20 位')
  await confirm('Nieuw2027x')
  await expect.poll(() => page.findComponent(Password).emitted('closePwd')).toHaveLength(1)
  expect(await signInWith('Nieuw2027x')).toMatchObject({ userId: 101 })
})

it('takes the new password once, though the first answer gets lost', async () => {
  const { page, fill, askForPin, confirm } = await openPopup()
  await askForPin()
  await page.shows('验证码已发送')
  await fill('请输入验证码', await lastPin(phone))
  let isLost = true
  intercept(async (url, call) => {
    if (!isLost || call.method === 'GET') return
    isLost = false
    await http(url, call)
    throw new Error('network')
  })
  await confirm('Nieuw2027x')
  await page.shows('重置密码失败')
  await confirm('Nieuw2027x')
  await expect.poll(() => page.findComponent(Password).emitted('closePwd')).toHaveLength(1)
})

it('lets the user wait after a refused request for a PIN too', async () => {
  const { page, askForPin } = await openPopup()
  await askForPin(100)
  await expect.poll(() => page.get('[role=status]').text()).toContain('验证')
  expect(page.text()).toMatch(/(60|5\d)S/)
  expect(page.find('[role=progressbar]').exists()).toBe(false)
})
