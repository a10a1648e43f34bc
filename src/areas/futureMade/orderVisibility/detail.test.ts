import { expect, test, vi } from 'vitest'
import { getVisualizationList } from '@/api/futureMade/orderVisibility'
import { mountPage } from '@/testing/page'
import { cast } from '@server/core/cast'
import { leaveNull, signInAs } from '@server/testing'
import Detail from './detail.vue'

test('an order that nobody builds yet shows its stages', async () => {
  await signInAs(cast.salesperson)
  const { list } = await getVisualizationList({ status: '4', orderNo: '', pageNum: 1, pageSize: 1 })
  leaveNull('produceProcess')
  const page = await mountPage(Detail, { id: String(list[0].id) })
  await vi.waitFor(() => expect(page.text()).toMatch(/合同订单阶段.*生产制造阶段.*整车交付阶段/s))
})
