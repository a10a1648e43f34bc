import { test } from 'vitest'
import { overTimeFlags, returnVisitList } from '@/api/svcdesk/exclusive'
import { mountPage } from '@/testing/page'
import { cast } from '@server/core/cast'
import { signInAs } from '@server/testing'
import detail from './detail.vue'

test('a customer who is to be called today is not late yet', async () => {
  await signInAs(cast.serviceAdvisor)
  const { list } = await returnVisitList({ state: 1, pageNum: 1, pageSize: 30 })
  const { visitId } = list.find(one => one.overTimeFlag === overTimeFlags.soonOverdue)!
  const page = await mountPage(detail, { id: String(visitId) })
  await page.shows('未超时')
})
