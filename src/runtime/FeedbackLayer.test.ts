import { expect, it } from 'vitest'
import { nextTick } from 'vue'
import { mountPage } from '@/testing/page'
import { modal } from './feedback'

it.each([
  ['确定要删除吗？', '取消'],
  ['确定要取消该退货单吗？', '再想想'],
])('%s is refused with %s', async (content, refusal) => {
  const page = await mountPage(() => null)
  const answer = modal({ content })
  await nextTick()
  await page.tap(refusal)
  expect(await answer).toBe(false)
})
