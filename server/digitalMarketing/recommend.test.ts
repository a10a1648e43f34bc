import { expect, test } from 'vitest'
import { recommendChannel, saveShare } from '@/api/digitalMarketing/recommend'
import { stages } from '@/api/digitalMarketing/leads'
import { clueStatuses } from '@/api/marketing/regionalLeadPool'
import { regionalLeads } from '@server/marketing/leads'
import { http, intercept } from '@server/testing'
import { callingDay } from './lead'
import { hasLead, leads } from './records'

const buyer = {
  name: '高志远',
  phone: '13911110001',
  registrationCity: '3301',
  channelParent: recommendChannel,
}

test.each([
  ['3301', true, 0],
  ['1301', false, 1],
])('a buyer in %s waits at the store that serves it, or else in the pool', async (city, atStore, inPool) => {
  await saveShare({ ...buyer, registrationCity: city })
  expect(hasLead(buyer.phone)).toBe(atStore)
  expect(regionalLeads.all(one => one.phone === buyer.phone && !one.memberId)).toHaveLength(inPool)
})

test('a buyer whom his store had given up is called today when he comes back', async () => {
  await saveShare(buyer)
  const { id } = leads.only({ phone: buyer.phone })
  leads.update(id, { stage: stages.failed, stageBefore: stages.firstCall })
  expect(await saveShare(buyer)).toEqual({ data: { success: true } })
  expect(leads.get(id)).toMatchObject({ stage: stages.firstCall, nextCall: callingDay() })
  expect(await saveShare(buyer)).toMatchObject({ data: { success: false } })
})

test("a buyer whose lead was closed waits again in his region's pool when he comes back", async () => {
  const distant = { ...buyer, registrationCity: '1301' }
  await saveShare(distant)
  const { id } = regionalLeads.only({ phone: buyer.phone })
  regionalLeads.update(id, { status: clueStatuses.closed })
  expect(await saveShare(distant)).toEqual({ data: { success: true } })
  expect(regionalLeads.get(id)).toMatchObject({ status: clueStatuses.waiting })
  expect(await saveShare(distant)).toMatchObject({ data: { success: false } })
})

test('a buyer without a session whose answer got lost is told of his success, not that he is known', async () => {
  let losses = 1
  intercept(async (url, call) => {
    if (losses-- > 0) await http(url, call).then(() => Promise.reject(new TypeError('Failed to fetch')))
  })
  await expect(saveShare(buyer)).rejects.toBeTruthy()
  expect(await saveShare(buyer)).toEqual({ data: { success: true } })
})

test.each([
  [{ name: ' ' }, '请输入您的姓名'],
  [{ phone: '19911110001' }, '请输入正确的手机号'],
])('%j is refused', (wrong, message) =>
  expect(saveShare({ ...buyer, ...wrong })).rejects.toMatchObject({ message }),
)
