import { expect, test } from 'vitest'
import { mountPage } from '@/testing/page'
import { cast } from '@server/core/cast'
import { holdUp, signInAs } from '@server/testing'
import add from './add.vue'

test('choices that are on their way aren’t called none', async () => {
  await signInAs(cast.engineer)
  const page = await mountPage(add)
  const answer = holdUp()
  await page
    .findAll('[role=button]')
    .find(row => row.text().startsWith('责任工程师'))!
    .trigger('click')
  const sheet = () => document.querySelector('[role=dialog]')!.textContent
  await expect.poll(sheet).toContain('正在加载')
  answer()
  await expect.poll(sheet).toContain(cast.engineer.name)
})
