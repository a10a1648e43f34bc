import { expect, test } from 'vitest'
import { salesBook } from '@/api/marketing/crm'
import {
  getIntentionInfo,
  getIntentionList,
  getIntentionTruck,
  putEditIntention,
  type IntendedTruck,
} from '@/api/marketing/intention'
import { t } from '@/locale'
import { pressBack } from '@/runtime/stack'
import { lookElsewhere, mountPage } from '@/testing/page'
import { shortTime } from '@/utils/dates'
import { cast } from '@server/core/cast'
import { allAnswered, intercept, loseAnswer, person, signInAs } from '@server/testing'
import { salesMarket } from '@server/marketing/salesCustomers'
import Detail from './detail.vue'

/** A purchase intention of the salesperson that names a truck. */
async function anyIntention() {
  await signInAs(cast.salesperson)
  const { list } = await getIntentionList({ timeType: 'all', pageNum: 1, pageSize: 20 })
  return list.find(one => one.intentionTruckRefList.length)!
}

test.each([
  ['goes through', undefined],
  ['fails, and is there again', { status: 500 }],
])('what is being saved while its user goes back %s', async (_, failure) => {
  const id = String((await anyIntention()).id)
  const page = await mountPage(Detail, { id })
  await page.shows('购车')
  await page.tap('编辑')
  await page.get('input').setValue('17')
  let answer!: () => void
  const held = new Promise<Response | undefined>(
    resolve => (answer = () => resolve(failure && new Response('{}', failure))),
  )
  intercept((_, { method }) => (method === 'GET' ? undefined : held))
  await page.tap('提交')
  await page.tap('确定')
  expect(pressBack()).toBe(false) // leaves the page
  page.unmount()
  answer()
  await allAnswered()
  intercept(() => undefined)
  const again = await mountPage(Detail, { id })
  await again.shows('购车')
  await again.tap('编辑')
  expect(again.get('input').element.value).toBe('17')
})

test('an edited intention shows when it was changed', async () => {
  const id = String((await anyIntention()).id)
  const page = await mountPage(Detail, { id })
  await page.tap('编辑')
  await page.get('input').setValue('17')
  await page.tap('提交')
  await page.tap('确定')
  await page.shows('数量：17台')
  await page.shows(shortTime((await getIntentionInfo({ id })).createTime)!)
})

test("a save keeps an assistant's change to another truck", async () => {
  const { id, customerId, intentionTruckRefList: known } = await anyIntention()
  const { memberId: accountId } = cast.secondSalesperson
  await salesBook.inviteAssistant({ id: customerId, accountId, accountName: '' })
  const trucks = [1, 2].map(nth => ({ ...known[0], id: nth }))
  await putEditIntention({ id, intentionTruckRefList: trucks })
  const page = await mountPage(Detail, { id: String(id) })
  await page.tap('编辑')
  await person(cast.secondSalesperson)(putEditIntention, {
    id,
    intentionTruckRefList: trucks.with(0, { ...trucks[0], buyNum: 31 }),
  })
  await page.findAll('input')[1].setValue('17')
  await page.tap('提交')
  await page.tap('确定')
  await page.shows('数量：31台')
  const { intentionTruckRefList } = await getIntentionInfo({ id })
  expect(intentionTruckRefList.map(one => one.buyNum)).toEqual([31, 17])
})

test.each([
  ['removed', () => []],
  ['replaced', (left: IntendedTruck) => [left]],
])('a quantity reaches no other truck once a colleague has %s its own', async (_, successor) => {
  const { id, intentionTruckRefList: known } = await anyIntention()
  const [other] = (await getIntentionTruck()).filter(one => one.modelCode !== known[0].predictBuyCarId)
  const left = { ...known[0], predictBuyCarId: other.modelCode }
  await putEditIntention({ id, intentionTruckRefList: [known[0], left] })
  const page = await mountPage(Detail, { id: String(id) })
  await page.tap('编辑')
  const now = [...successor(left), left]
  await putEditIntention({ id, intentionTruckRefList: now })
  await page.findAll('input')[0].setValue('17')
  await page.tap('提交')
  await page.tap('确定')
  await expect.poll(() => document.body.textContent).toContain(t('record.clash'))
  const { intentionTruckRefList } = await getIntentionInfo({ id })
  expect(intentionTruckRefList).toMatchObject(
    now.map(() => ({ predictBuyCarId: other.modelCode, buyNum: left.buyNum })),
  )
})

test('a cancelled edit is dropped only after a question', async () => {
  const page = await mountPage(Detail, { id: String((await anyIntention()).id) })
  await page.tap('编辑')
  await page.get('input').setValue('17')
  await page.tap('取消')
  expect(page.get('input').element.value).toBe('17')
  await page.tap('确定')
  expect(page.find('input').exists()).toBe(false)
})

test.each([
  ['shows once its user gives the editing up', '取消', '数量：17台'],
  ['is saved by the same taps without a further question', '提交', '保存成功'],
])('what was stored without an answer %s', async (_, next, shown) => {
  const page = await mountPage(Detail, { id: String((await anyIntention()).id) })
  await page.tap('编辑')
  await page.get('input').setValue('17')
  loseAnswer(/putEditIntention/)
  await page.tap('提交')
  await page.tap('确定')
  await page.shows('网络超时')
  await page.tap(next)
  await page.tap('确定')
  await page.shows(shown)
})

test('an intention whose customer went to a colleague while it was edited asks nothing on the way back', async () => {
  const { id, customerId } = await anyIntention()
  const page = await mountPage(Detail, { id: String(id) })
  await page.tap('编辑')
  await page.get('input').setValue('17')
  const { memberId: accountId } = cast.secondSalesperson
  salesMarket.customers.update(Number(customerId), { accountId, assistantIds: [] })
  await lookElsewhere()
  await page.shows('意向不存在')
  expect(pressBack()).toBe(false)
  expect(page.texts('button')).not.toContain('提交')
})

test('a visit shows under its planned time where the server tells no end', async () => {
  const id = String((await anyIntention()).id)
  const visit = { id: 1, visitId: 1, planVisitTime: '2026-12-01 09:00:00', visitedRemark: '看了换电站' }
  intercept(url =>
    url.includes('getIntentionVisitResult') ? Response.json({ list: [visit], total: 1 }) : undefined,
  )
  const page = await mountPage(Detail, { id })
  await page.shows('购车')
  await page.tab('拜访记录').trigger('click')
  await page.shows(/12-01 09:00.*看了换电站/)
})
