import type { Page } from '@playwright/test'
import { expect, signIn, type Backend } from '@e2e/support'

export const button = (page: Page, name: string) =>
  page.getByRole('button', { name, exact: true }).filter({ visible: true })
export const row = (page: Page, label: string) =>
  page.locator('.row', { hasText: new RegExp(`^${label}`) }).filter({ visible: true })

/** Takes the first entry of a row's picker, or the given one. */
export async function pick(page: Page, label: string, entry?: string) {
  await row(page, label).click()
  const sheet = page.getByRole('dialog').filter({ visible: true })
  if (entry) await sheet.getByRole('button', { name: entry }).click()
  await button(page, '确定').click()
  await expect(sheet).toBeHidden()
}

/** Opens a page of the customer book. */
export async function openAs(page: Page, backend: Backend, phone: string, address: string) {
  await signIn(page, backend, phone)
  await expect(page).toHaveURL(/pages\/index/)
  await page.goto(`/#/marketing/crm/client/${address}`)
}

/** What the server answers to the signed-in user. */
export const ask = (page: Page, path: string, body?: object) =>
  page.evaluate(
    async ([address, text]) => {
      const headers = {
        'Content-Type': 'application/json',
        Authorization: `Bearer ${JSON.parse(sessionStorage.getItem('Token')!)}`,
      }
      return (await fetch(address!, text ? { method: 'POST', headers, body: text } : { headers })).json()
    },
    [`/shopApiPrefix/api/customer/app/v1/${path}`, body && JSON.stringify(body)],
  )
