import { expect, test } from 'vitest'
import { mountPage } from '@/testing/page'
import { cast } from '@server/core/cast'
import { intercept, signInAs } from '@server/testing'
import add from './add.vue'

test('choices that are on their way aren’t called none', async () => {
  await signInAs(cast.engineer)
  const page = await mountPage(add)
  let answer!: () => void
  const late = new Promise<void>(resolve => (answer = resolve))
  intercept(() => late)
  await page
    .findAll('[role=button]')
    .find(row => row.text().startsWith('责任工程师'))!
    .trigger('click')
  const sheet = () => document.querySelector('[role=dialog]')!.textContent
  await expect.poll(sheet).toContain('正在加载')
  answer()
  await expect.poll(sheet).toContain(cast.engineer.name)
})
