import { flushPromises } from '@vue/test-utils'
import { expect, test } from 'vitest'
import DateRange from '@/kit/form/DateRange.vue'
import { shownToast } from '@/runtime/feedback'
import { endApp, mountPage } from '@/testing/page'
import { internationalCast } from '@server/gcustomer/cast'
import { intercept, signInAs } from '@server/testing'
import list from './list.vue'
import search from './search.vue'

test('a port says which choice it waits for', async () => {
  await signInAs(internationalCast.representative)
  const page = await mountPage(search)
  await flushPromises()
  const row = page.findAll('[role=button]').find(one => one.text().startsWith('出发港口'))!
  await row.trigger('click')
  expect(shownToast.value?.message).toBe('请先选择销售地区')
})

test('the filter of the records opens as it is in force', async () => {
  await signInAs(internationalCast.representative)
  const page = await mountPage(list)
  const open = async () => {
    await page.get('[aria-label=筛选]').trigger('click')
    return page.getComponent(DateRange)
  }
  ;(await open()).vm.$emit('update:start', '2026-12-01')
  await page.get('[aria-label=关闭]').trigger('click')
  expect((await open()).props('start')).toBe('')
})

async function openedForm() {
  await signInAs(internationalCast.representative)
  const page = await mountPage(search)
  await flushPromises()
  const row = (label: string) => page.findAll('[role=button]').find(one => one.text().startsWith(label))!
  /** Chooses the last option of a row, or the present one again. */
  async function choose(label: string, isLook = false) {
    await row(label).trigger('click')
    await page
      .findAll(isLook ? '[aria-selected=true]' : '[role=option]')
      .at(-1)
      ?.trigger('click')
    await flushPromises()
  }
  return { choose, shown: (label: string) => row(label).text(), tap: page.tap }
}

test('a look at the choices leaves the truck, and what depends on it', async () => {
  const { choose, shown } = await openedForm()
  const labels = ['销售地区', '车型大类', '主机编码', '出发港口']
  for (const label of labels) await choose(label)
  const chosen = labels.map(shown)
  for (const label of labels) await choose(label, true)
  expect(labels.map(shown)).toEqual(chosen)
})

test('a look at the price without freight leaves the port of arrival', async () => {
  const { choose, shown, tap } = await openedForm()
  await tap('CIF')
  for (const label of ['销售地区', '车型大类', '主机编码', '到达港口']) await choose(label)
  const port = shown('到达港口')
  await tap('FOB/DAP')
  await tap('CIF')
  expect(port).not.toContain('请选择')
  expect(shown('到达港口')).toBe(port)
})

test('a truck whose ports never came, since the session had ended, is still to be chosen', async () => {
  const { choose, shown } = await openedForm()
  for (const label of ['销售地区', '车型大类']) await choose(label)
  const ended = () => new Response(JSON.stringify({ code: 101022 }), { status: 401 })
  intercept(url => (url.includes('queryEchoInfo') ? ended() : undefined))
  await choose('主机编码')
  expect(shown('主机编码')).toContain('请选择主机编码')
})

test('what a price is looked up for is there again after the phone has ended the app', async () => {
  const labels = ['销售地区', '车型大类', '主机编码', '出发港口']
  const before = await openedForm()
  for (const label of labels) await before.choose(label)
  const chosen = labels.map(before.shown)
  await endApp()
  const { choose, shown } = await openedForm()
  expect(labels.map(shown)).toEqual(chosen)
  await choose('出发港口')
  expect(shown('出发港口')).toBe(chosen.at(-1))
})
