import { flushPromises } from '@vue/test-utils'
import { expect, test } from 'vitest'
import { mountPage, testRouter } from '@/testing/page'
import { cast } from '@server/core/cast'
import { signInAs } from '@server/testing'
import WorkLogForm from './WorkLogForm.vue'

test('the arrow of the title bar asks before it drops what was typed, and then leads to the list', async () => {
  await signInAs(cast.salesperson)
  const page = await mountPage(WorkLogForm)
  await page.get('textarea').setValue('整理客户资料')
  const goBack = () => page.get('[aria-label=返回]').trigger('click')
  await goBack()
  await flushPromises()
  expect(page.text()).toContain('有未保存的数据')
  await page.tap('确定')
  await expect.poll(() => testRouter.currentRoute.value.path).toBe('/marketing/crm/workLog/index')
})
