import { beforeEach, expect, test } from 'vitest'
import {
  getLostOrderBdCandidates,
  relateLostOrderAudit,
  reportLostOrderAudit,
  transferBdAudit,
} from '@/api/marketing/lostOrders'
import PhotoTiles from '@/kit/media/PhotoTiles.vue'
import { shownToast } from '@/runtime/feedback'
import { endApp, mountPage } from '@/testing/page'
import { approvals } from '@server/core/approvals'
import { cast } from '@server/core/cast'
import { beidouRecords } from '@server/marketing/lostOrders/beidou'
import { loseAnswer, signInAs } from '@server/testing'
import association from './association.vue'
import Detail from './detail.vue'

beforeEach(() => signInAs(cast.salesperson))

/** Of the salesman's trucks that others have sold: for these he has no report yet. */
const openRecord = () =>
  beidouRecords.find(one => one.memberId === cast.salesperson.memberId && one.status === 0)!

test.each([
  ['a lost answer', false],
  ['a lost answer and a restart', true],
])('a reason that is corrected after %s takes the place of the first', async (_, restarts) => {
  const { id, beidouId, company, enterDate, total } = openRecord()
  async function open() {
    const page = await mountPage(association, {
      id: String(id),
      beidouId,
      relatedCompany: company,
      enterDate,
      quantity: String(total),
    })
    await page.shows('可关联数量')
    await page.tap('关联')
    return page
  }
  let page = await open()
  loseAnswer(new RegExp(relateLostOrderAudit.path))
  for (const [reason, told] of [
    ['客户在外省的公司购买了车辆', '关联失败'],
    ['客户在外省的子公司购买了这些车辆', '关联成功'],
  ]) {
    await page.get('textarea').setValue(reason)
    await page.tap('关联')
    await expect.poll(() => shownToast.value?.message).toBe(told)
    if (!restarts || told === '关联成功') continue
    await endApp()
    page = await open()
  }
  expect(approvals.all(one => one.data?.recordId === id).map(one => one.data.reason)).toEqual([
    '客户在外省的子公司购买了这些车辆',
  ])
})

test.each([
  ['the same customer, written with a blank', (name: string) => `${name} `, false],
  ['another customer', () => '恒远物流', true],
])('before an association with %s, the user is warned as it fits', async (_, nameOf, warns) => {
  const { enterDate } = beidouRecords.find(one => one.memberId === cast.salesperson.memberId)!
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
  const report = (await getLostOrderBdCandidates({ enterDate })).find(
    ({ quantity }) => Number(quantity) >= total,
  )!
  const attachments = [{ url: '/contract.jpg', fileName: '合同' }]
  const reason = '客户在外省的公司购买了车辆'
  await relateLostOrderAudit({ id, beidouId, lostId: report.id, reason, attachments })
  await signInAs(cast.provinceManager)
  const page = await mountPage(Detail, { type: 'bd', id: String(id) })
  await page.shows(reason)
  expect(page.text()).toContain(report.customerName)
  expect(page.getComponent(PhotoTiles).props('photos')).toEqual(attachments)
})

test('another salesman who is chosen after a lost answer takes the place of the first', async () => {
  const { id } = openRecord()
  const page = await mountPage(Detail, { type: 'bd', id: String(id) })
  await page.shows('未报备原因')
  await page.tap('转派')
  loseAnswer(new RegExp(transferBdAudit.path))
  await expect.poll(() => page.findAll('[role=option]').length).toBeGreaterThan(2)
  for (const [nth, told] of [
    [0, '转派失败'],
    [1, '转派成功'],
  ] as const) {
    await page.findAll('[role=option]')[nth].trigger('click')
    await page.tap('完成')
    await expect.poll(() => shownToast.value?.message).toBe(told)
  }
  expect(approvals.all(one => one.data?.recordId === id)).toHaveLength(1)
})
