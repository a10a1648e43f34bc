/*
 * Follows a sighting from the choice of a matching report to the manager's decision, as the
 * salesperson unless a test signs in someone else. The first tests mount the association page with
 * a query, the others file through the API and then read the result on the detail page. The
 * records come from the demo server, so ids and dates are looked up instead of written down.
 */
import { beforeEach, expect, test } from 'vitest'
import {
  getLostOrderBdCandidates,
  relateLostOrderAudit,
  reportLostOrderAudit,
} from '@/api/marketing/lostOrders'
import PhotoTiles from '@/kit/media/PhotoTiles.vue'
import { mountPage } from '@/testing/page'
import { cast } from '@server/core/cast'
import { beidouRecords } from '@server/marketing/lostOrders/beidou'
import { signInAs } from '@server/testing'
import association from './association.vue'
import Detail from './detail.vue'

beforeEach(() => signInAs(cast.salesperson))

/** A sighting of another maker's truck for which the salesman has no report yet. */
const openRecord = () =>
  beidouRecords.find(one => one.memberId === cast.salesperson.memberId && one.status === 0)!

test.each([
  ['the same customer asks for no check of the name', (name: string) => name, false],
  ['another customer warns of his name', () => '恒远物流', true],
])('an association with %s', async (_, nameOf, warns) => {
  const { enterDate } = beidouRecords.find(one => one.memberId === cast.salesperson.memberId)!
  // The candidates depend on the date of the sighting. The page gets the same date, and with it
  // the name of a real candidate to agree or disagree with.
  const { customerName } = (await getLostOrderBdCandidates({ enterDate })).at(-1)!
  const page = await mountPage(association, {
    enterDate,
    quantity: '1',
    relatedCompany: nameOf(customerName),
  })
  await page.shows('可关联数量')
  await page.tap('关联')
  expect(page.text().includes('客户名字不一致')).toBe(warns)
})

test('why no report was filed is still to be read', async () => {
  const { id, beidouId } = openRecord()
  await reportLostOrderAudit({ id, beidouId, reason: '客户从外省的分公司调来了车辆' })
  const page = await mountPage(Detail, { type: 'bd', id: String(id) })
  await page.shows('客户从外省的分公司调来了车辆')
})

test('whoever decides about an association sees the chosen report and the proof', async () => {
  const { id, beidouId, enterDate, total } = openRecord()
  // The report must cover at least as many trucks as were sighted: for a total of 3, one with a
  // quantity of 2 is passed over.
  const report = (await getLostOrderBdCandidates({ enterDate })).find(
    ({ quantity }) => Number(quantity) >= total,
  )!
  const attachments = [{ url: '/contract.jpg', fileName: '合同' }]
  const reason = '客户在外省的公司购买了车辆'
  await relateLostOrderAudit({ id, beidouId, lostId: report.id, reason, attachments })
  // From here on the manager reads what the salesperson has just sent.
  await signInAs(cast.provinceManager)
  const page = await mountPage(Detail, { type: 'bd', id: String(id) })
  await page.shows(reason)
  expect(page.text()).toContain(report.customerName)
  expect(page.getComponent(PhotoTiles).props('photos')).toEqual(attachments)
})
