import { test } from 'vitest'
import { getVisualizationList } from '@/api/futureMade/orderVisibility'
import { mountPage, switchApps } from '@/testing/page'
import { cast } from '@server/core/cast'
import { http, intercept, leaveNull, signInAs } from '@server/testing'
import Detail from './detail.vue'

test('an order that nobody builds yet shows its stages', async () => {
  await signInAs(cast.salesperson)
  const { list } = await getVisualizationList({ status: '4', orderNo: '', pageNum: 1, pageSize: 1 })
  leaveNull('produceProcess')
  const page = await mountPage(Detail, { id: String(list[0].id) })
  await page.shows(/合同订单阶段.*生产制造阶段.*整车交付阶段/s)
})

test('an order that has gone on meanwhile says so when its reader is back', async () => {
  await signInAs(cast.salesperson)
  const { list } = await getVisualizationList({ status: '4', orderNo: '', pageNum: 1, pageSize: 1 })
  const page = await mountPage(Detail, { id: String(list[0].id) })
  await page.shows('订单状态')
  intercept(async (url, call) => {
    const text = await (await http(url, call)).text()
    return new Response(text.replace(/(?<="orderStatusName":")[^"]+/, '已到达'))
  })
  await switchApps()
  await page.shows('订单状态：已到达')
})
