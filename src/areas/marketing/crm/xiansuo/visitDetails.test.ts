import { expect, test, vi } from 'vitest'
import { salesVisitApi as api } from '@/api/marketing/visits'
import { nowTime } from '@/features/visits/visitRecord'
import { mountPage } from '@/testing/page'
import { cast } from '@server/core/cast'
import { setClock } from '@server/core/clock'
import { regionalLeads } from '@server/marketing/leads'
import { salesVisits } from '@server/marketing/salesVisits'
import { signInAs } from '@server/testing'
import VisitDetails from './visitDetails.vue'

test.each([
  ['its day is over', '不能修改', () => setClock(Date.now() + 86_400_000)],
  [
    'a colleague has got the lead',
    '已转给他人',
    (id: number) => salesVisits.visits.update(id, { memberId: cast.secondSalesperson.memberId }),
  ],
])('what was typed about a visit to a lead until %s can still be read', async (_, said, happens) => {
  const { id: memberId } = await signInAs(cast.salesperson)
  const { number, phone } = regionalLeads.find(one => one.memberId === memberId && !one.customerId)!
  const id = await api.newAddVisit({
    visitType: 6,
    version: 3,
    clueNum: number,
    cluePhone: phone,
    address: { address: '', actTime: nowTime() },
    goalList: [],
    planResult: '了解需求',
  })
  const page = await mountPage(VisitDetails, { visitId: String(id) })
  const summary = await vi.waitUntil(() => page.findAll('textarea').at(-1))
  await summary.setValue('写了很久的总结')
  happens(id)
  await page.tap('拜访结束')
  await vi.waitFor(() => expect(page.text()).toContain(said))
  await vi.waitFor(() => expect(page.find('.action-bar').exists()).toBe(false))
  expect(page.text()).toContain('写了很久的总结')
})
