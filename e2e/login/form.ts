import type { Page } from '@playwright/test'
import { expect, type Backend, type Phone } from '@e2e/support'
import { demoPassword } from '@server/core/cast'

/** Drags the slider until the piece stands at the given place. */
export async function solvePuzzle(page: Page, left: number) {
  const knob = page.getByRole('slider')
  await knob.hover() // waits until it stands still
  const { x, y, width, height } = (await knob.boundingBox())!
  const [startX, startY] = [x + width / 2, y + height / 2]
  await page.mouse.move(startX, startY)
  await page.mouse.down()
  const scale = width / 40 // a narrow screen draws the puzzle smaller
  await page.mouse.move(startX + (left - 6) * scale, startY, { steps: 5 })
  await page.mouse.up()
}

export async function requestPin(phone: Phone, backend: Backend, number: string) {
  const { page } = phone
  await page.getByPlaceholder('手机号码').fill(number)
  await page.getByRole('button', { name: '获取验证码' }).click()
  await expect(page.getByRole('dialog', { name: '请完成安全验证' })).toBeVisible()
  await solvePuzzle(page, await backend.puzzleFor(number))
  await phone.expectToast('验证码已发送')
}

export async function signInByForm(page: Page, backend: Backend, number: string, password = demoPassword) {
  await page.goto('/#/pages/login/login?loginType=password')
  await sendPassword(page, backend, number, password)
}

export async function sendPassword(page: Page, backend: Backend, number: string, password = demoPassword) {
  await page.getByPlaceholder('手机号码').fill(number)
  await page.getByPlaceholder('请输入密码').fill(password)
  await page.getByRole('checkbox').click()
  await page.getByRole('button', { name: '登录', exact: true }).click()
  await expect(page.getByRole('slider')).toBeVisible()
  await solvePuzzle(page, await backend.puzzleFor(number))
}
