import { range } from 'es-toolkit'
import { expect, test } from 'vitest'
import { mountPage } from '@/testing/page'
import { cast } from '@server/core/cast'
import { demoOrderId } from '@server/serviceStation/serviceOrder/cast'
import { intercept, signInAs } from '@server/testing'
import scanCode from './scanCode.vue'

test('the next part waits until the one before is recorded', async () => {
  await signInAs(cast.engineer)
  let answer!: () => void
  const late = new Promise<void>(resolve => (answer = resolve))
  intercept(url => (/antifake$/i.test(url) ? late : undefined))
  const page = await mountPage(scanCode, { id: String(demoOrderId('completed')) })
  const code = page.get<HTMLInputElement>('input')
  await code.setValue('TKV100207-0501')
  await page.tap('确定')
  expect(page.text()).toContain('加载中')
  answer()
  await expect.poll(() => code.element.value).toBe('')
  expect(page.text()).not.toContain('加载中')
})

test("scanned parts that are on their way don't look like none, and a page that fails leaves the one before", async () => {
  await signInAs(cast.engineer)
  let answer!: () => void
  const late = new Promise<void>(resolve => (answer = resolve))
  const rows = range(1, 12).map(id => ({ id, materialNo: `KV-${id}` }))
  let failures = 0
  intercept(async (url, call) => {
    if (!url.includes('searchantiFakeQuery')) return
    await late
    const { pageNum } = JSON.parse(String(call.body))
    if (pageNum === 2 && !failures++) return new Response('{}', { status: 500 })
    return Response.json({ list: rows.slice(10 * pageNum - 10, 10 * pageNum), total: rows.length })
  })
  const page = await mountPage(scanCode, { id: String(demoOrderId('completed')) })
  expect(page.text()).not.toContain('暂无')
  answer()
  await expect.poll(() => page.text()).toContain('1 / 2')
  await page.tap('后一页')
  expect(page.text()).toContain('1 / 2')
  await page.tap('后一页')
  await expect.poll(() => page.text()).toMatch(/KV-11.*2 \/ 2/)
})
