import { expect, test } from 'vitest'
import { overTimeFlags, returnVisitList, soonCall } from '@/api/svcdesk/exclusive'
import { mountPage, switchApps } from '@/testing/page'
import { cast } from '@server/core/cast'
import { person, signInAs } from '@server/testing'
import detail from './detail.vue'

test('a customer who is to be called today is not late yet', async () => {
  await signInAs(cast.serviceAdvisor)
  const { list } = await returnVisitList({ state: 1, pageNum: 1, pageSize: 30 })
  const { visitId } = list.find(one => one.overTimeFlag === overTimeFlags.soonOverdue)!
  const page = await mountPage(detail, { id: String(visitId) })
  await page.shows('未超时')
})

test('whoever looks at a visit again sees that the customer was called from another phone', async () => {
  await signInAs(cast.serviceAdvisor)
  const { list } = await returnVisitList({ state: 1, pageNum: 1, pageSize: 1 })
  const { visitId: businessId } = list[0]
  const page = await mountPage(detail, { id: String(businessId) })
  await page.shows('立即回访')
  expect(page.text()).not.toContain('记录结果')
  const call = { businessId, businessType: 'VN_VISIT', requesterType: 'TENANT' } as const
  await switchApps(() => person(cast.serviceAdvisor)(soonCall, call))
  await page.shows('记录结果')
})
