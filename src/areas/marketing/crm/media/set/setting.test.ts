import { flushPromises } from '@vue/test-utils'
import { expect, test } from 'vitest'
import { cast } from '@server/core/cast'
import { intercept, signInAs } from '@server/testing'
import { mountPage } from '@/testing/page'
import Setting from './setting.vue'

test("settings that have failed to load aren't saved over", async () => {
  await signInAs(cast.salesperson)
  const asked: string[] = []
  intercept(url => {
    asked.push(url)
    return Response.json({}, { status: 500 })
  })
  const page = await mountPage(Setting)
  await expect.poll(() => page.text()).toContain('加载失败')
  await page
    .findAll('button')
    .find(one => one.text() === '保存')!
    .trigger('click')
  await flushPromises()
  expect(asked).toEqual([expect.stringContaining('personal-config-flag')])
})
