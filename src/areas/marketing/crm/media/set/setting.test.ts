import { expect, test } from 'vitest'
import { cast } from '@server/core/cast'
import { intercept, signInAs } from '@server/testing'
import { mountPage } from '@/testing/page'
import Setting from './setting.vue'

test("settings that have failed to load can't be saved over", async () => {
  await signInAs(cast.salesperson)
  intercept(() => Response.json({}, { status: 500 }))
  const page = await mountPage(Setting)
  await expect.poll(() => page.text()).toContain('加载失败')
  expect(page.findAll('button').map(one => one.text())).not.toContain('保存')
})
