import { test as base, expect, type Page } from '@playwright/test'
import type { Rule } from '@server/core/control'
import type { Simulation } from '@/device/platform'

const backendAddress = '/shopApiPrefix'

/** The local back-end, as it behaves in this story alone. */
export interface Backend {
  /** Lets operations fail or answer late. */
  rule(rule: Rule): Promise<void>
  setClock(time: string): Promise<void>
  /** Ends the story's sessions, as an administrator would. */
  revoke(): Promise<void>
  pinFor(phone: string): Promise<string>
  /** Opens one of its pages for developers. */
  open(page: string): Promise<unknown>
  /** Where the piece of the phone's slide puzzle belongs. */
  puzzleFor(phone: string): Promise<number>
  /** Decides the latest waiting request with this in its title, as one of the people who are asked now. */
  decide(title: string, operation?: 'completion' | 'reject'): Promise<void>
}

export const test = base.extend<{ backend: Backend; story: string }>({
  story: async ({}, use, { testId }) => use(testId),
  extraHTTPHeaders: async ({ story }, use) => use({ 'x-story': story }),
  backend: async ({ request }, use) => {
    const tell = async (what: string, data = {}) => {
      await request.post(`${backendAddress}/test/${what}`, { data })
    }
    const ask = async (what: string) => (await request.get(`${backendAddress}/development/${what}`)).json()
    await use({
      rule: rule => tell('rules', rule),
      setClock: time => tell('clock', { time }),
      revoke: () => tell('revoke'),
      async pinFor(phone) {
        const messages: { to: string; text: string }[] = await ask('outbox.json')
        return messages.find(({ to }) => to.endsWith(phone))!.text.match(/\d{4,}/)![0]
      },
      open: page => request.get(`${backendAddress}/development/${page}`),
      puzzleFor: async phone => (await ask(`puzzle?phone=${phone}`)).left,
      async decide(title, operation = 'completion') {
        const waiting: { id: number; title: string; accounts: string[] }[] = await ask('approvals.json')
        const { id, accounts } = waiting.find(one => one.title.includes(title))!
        const form = { id, account: accounts[0], operation }
        await request.post(`${backendAddress}/development/approvals`, { form, failOnStatusCode: true })
      },
    })
  },
})

export { expect }

/** Opens the app on a phone that answers like this. */
export const simulate = (page: Page, answers: Simulation) =>
  page.addInitScript(text => localStorage.setItem('simulation', text), JSON.stringify(answers))

export const toastOf = (page: Page) => page.getByRole('status')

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

export async function requestPin(page: Page, backend: Backend, phone: string) {
  await page.getByPlaceholder('手机号码').fill(phone)
  await page.getByRole('button', { name: '获取验证码' }).click()
  await expect(page.getByRole('dialog', { name: '请完成安全验证' })).toBeVisible()
  await solvePuzzle(page, await backend.puzzleFor(phone))
  await expect(toastOf(page)).toHaveText('验证码已发送')
}

/** Signs a demo person in by password, up to the home page. */
export async function signIn(page: Page, backend: Backend, phone: string, password = 'Korvel2026') {
  await page.goto('/#/pages/login/login?loginType=password')
  await page.getByPlaceholder('手机号码').fill(phone)
  await page.getByPlaceholder('请输入密码').fill(password)
  await page.getByRole('checkbox').click()
  await page.getByRole('button', { name: '登录', exact: true }).click()
  await expect(page.getByRole('slider')).toBeVisible()
  await solvePuzzle(page, await backend.puzzleFor(phone))
}
