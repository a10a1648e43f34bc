import { expect, test, vi } from 'vitest'
import { internationalVisitApi as api } from '@/api/gcustomer/visits'
import { mountPage } from '@/testing/page'
import { internationalCast } from '@server/gcustomer/cast'
import { signInAs } from '@server/testing'
import VisitPage from './index.vue'

test('a hotline visit abroad is answered by a call from its page', async () => {
  await signInAs(internationalCast.representative)
  const { data } = await api.visitList({ status: 6, pageNum: 1, pageSize: 50 })
  const { id } = data.list.find(one => Number(one.source) === 2)!
  const page = await mountPage(VisitPage, { id: String(id) })
  await vi.waitFor(() => expect(page.text()).toMatch(/电话\+7 \d+.*未回访/s))
  await page.tap('呼叫')
  await vi.waitFor(async () => expect((await api.newVisitDetail({ id })).responseTime).toBeTruthy())
})
