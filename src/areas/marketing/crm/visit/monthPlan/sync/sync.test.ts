import { expect, test } from 'vitest'
import { endApp, mountPage, type Page } from '@/testing/page'
import { cast } from '@server/core/cast'
import { setClock } from '@server/core/clock'
import { signInAs } from '@server/testing'
import { syncCustomerItem } from './dispatch'
import SyncList from './index.vue'
import CompletionForm from './perfect/index.vue'

const month = { visitMonth: '2027-01' }
const completed = (list: Page) =>
  list.findAll('article').filter(card => card.text().includes('已完善')).length

test('what was completed for the order-dispatch table is there again after the phone has ended the app', async () => {
  setClock('2026-12-26 10:00')
  await signInAs(cast.salesperson)
  const list = await mountPage(SyncList, month)
  await list.tap('去完善')
  const wins = async () => {
    const form = await mountPage(CompletionForm, month)
    return form.row('是否成单').get('[role=radio]')
  }
  await (await wins()).trigger('click')
  await endApp()
  expect((await wins()).attributes('aria-checked')).toBe('true')

  syncCustomerItem.set({ params: { customerId: 0, customerName: list.get('article h2').text() } })
  expect(completed(await mountPage(SyncList, month))).toBe(1)
  await endApp()
  expect(completed(await mountPage(SyncList, month))).toBe(1)
})
