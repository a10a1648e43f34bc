import { expect, onTestFinished, test, vi } from 'vitest'
import {
  contactStates,
  exclusiveServiceList,
  postExclusiveServiceUpdateState,
  returnVisitList,
} from '@/api/svcdesk/exclusive'
import { mountPage } from '@/testing/page'
import { cast } from '@server/core/cast'
import { signInAs } from '@server/testing'
import detail from './back/detail.vue'
import service from './service/detail.vue'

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

test('a request that was closed elsewhere shows so after the refusal', async () => {
  await signInAs(cast.serviceAdvisor)
  const query = { state: contactStates.waiting, pageNum: 1, pageSize: 1 }
  const [{ businessId: id }] = (await exclusiveServiceList(query)).list
  const page = await mountPage(service, { id: String(id) })
  await page.tap('记录结果')
  for (const rating of page
    .findAll('[role=radio]')
    .filter(one => /^(满意|5星)$/.test(one.text() || one.attributes('aria-label')!)))
    await rating.trigger('click')
  await postExclusiveServiceUpdateState({ id, state: contactStates.done })
  await page.tap('关闭服务')
  await expect.poll(() => page.find('.action-bar').exists()).toBe(false)
})
