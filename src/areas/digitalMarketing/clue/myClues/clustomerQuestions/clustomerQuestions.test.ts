import { expect, test, vi } from 'vitest'
import { mountPage } from '@/testing/page'
import { cast } from '@server/core/cast'
import { breakDown, signInAs } from '@server/testing'
import Questions from './clustomerQuestions.vue'

test('categories that failed to load come with another try', async () => {
  await signInAs(cast.salesperson)
  const recover = breakDown(/QuestionType/)
  const page = await mountPage(Questions)
  await page.shows('加载失败')
  recover()
  await page.tap('重试')
  await expect.poll(() => page.text()).not.toContain('加载失败')
  expect(page.get('.chips').findAll('button').length).toBeGreaterThan(1)
})

test('categories that need more than two lines can be folded', async () => {
  await signInAs(cast.salesperson)
  // Hidden elements have no height.
  vi.spyOn(Element.prototype, 'scrollHeight', 'get').mockImplementation(function (this: Element) {
    return this.closest('[style*="display: none"]') ? 0 : 200
  })
  const page = await mountPage(Questions)
  await page.tap('收起')
  expect(page.get('.chips').attributes('style')).toContain('max-height')
  await page.shows('展开更多')
})
