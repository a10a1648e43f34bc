import { expect, onTestFinished, test, vi } from 'vitest'
import { contactStates, returnVisitList } from '@/api/svcdesk/exclusive'
import { mountPage } from '@/testing/page'
import { cast } from '@server/core/cast'
import { signInAs } from '@server/testing'
import detail from './back/detail.vue'

test('after a long call, the next one is still proposed an hour ahead', async () => {
  vi.useFakeTimers({ now: new Date('2026-12-28 09:00'), toFake: ['Date'] })
  onTestFinished(() => void vi.useRealTimers())
  await signInAs(cast.serviceAdvisor)
  const { list } = await returnVisitList({ state: contactStates.called, pageNum: 1, pageSize: 1 })
  const page = await mountPage(detail, { id: String(list[0].visitId) })
  vi.setSystemTime(new Date('2026-12-28 11:00'))
  await page.tap('记录结果')
  await page.get('[aria-label=是否下次回访]').trigger('click')
  expect(page.text()).toContain('2026-12-28 12:00')
})
