import { expect, test, vi } from 'vitest'
import { h } from 'vue'
import { tripPlanChecks } from '@/api/office/trip'
import * as reminders from '@/device/reminders'
import { mountPage } from '@/testing/page'
import { firstWrong } from '@/utils/checks'
import WorkRows from './components/WorkRows.vue'
import { aiResultOf, ofParty, ofType, remindOf, tripDates, workFormOf } from './trip'

test.each([
  ['2026-12-16 14:00', '2026-12-16 10:00', '开始时间不能大于结束时间'],
  ['2026-12-17 14:00', '2026-12-16 10:00', '开始时间和结束时间必须在同一天'],
  ['2026-12-16 10:00', '', '行程计划结束时间不能为空'],
  ['2026-12-16 10:00', '2026-12-16 10:00', undefined],
])('a plan from %s to %s gets the complaint %j', (planStartTime, planEndTime, complaint) => {
  expect(
    firstWrong(tripPlanChecks(workFormOf({ planStartTime, planEndTime }), { id: 4, typeName: '在途' })),
  ).toBe(complaint)
})

test('an AI answer that is no JSON shows nothing', () => {
  expect(['PENDING', '{"summary":"好"}', '{}', '<html>', ''].map(aiResultOf)).toEqual([
    'AI正在检测中,请稍等...',
    '好',
    '',
    '',
    '',
  ])
})

test.each([
  ['customer', 'CUSTOMER_VISIT'],
  ['supplier', 'SUPPLIER_SURVEY'],
])('a %s without a contact leaves the typed one, but not that of another', (_, type) => {
  const party = (name: string, phone: string, contact: string) => ({
    type,
    attribute1: name,
    attribute2: '',
    attribute3: phone,
    attribute4: contact,
    attribute5: '',
  })
  const form = workFormOf({ contactName: '张建军', contactPhone: '13705710001' })
  Object.assign(form, ofParty(party('恒远', '', ''), form))
  expect(form).toMatchObject({ contactName: '张建军', contactPhone: '13705710001', extCode1: '恒远' })
  Object.assign(form, ofParty(party('北岭', '13705710002', '马国强'), form))
  expect(form).toMatchObject({ contactName: '马国强', contactPhone: '13705710002' })
  Object.assign(form, ofParty(party('恒远', '', ''), form))
  expect(form).toMatchObject({ contactName: '', contactPhone: '', extCode1: '恒远' })
  // Another type removes the contact of the customer. A typed contact stays.
  Object.assign(form, ofType(undefined, form), { contactName: '张建军' })
  expect(Object.assign(form, ofType(undefined, form))).toMatchObject({ contactName: '张建军' })
  Object.assign(form, ofParty(party('北岭', '13705710002', '马国强'), form))
  expect(Object.assign(form, ofType(undefined, form))).toMatchObject({ contactName: '', contactPhone: '' })
})

test('an unreadable end of a trip is a dash', () => {
  expect(tripDates('2026-12-15 08:00:00', 'soon')).toBe('2026-12-15 08:00 ～ —')
})

test('a type without further types shows no row for them', async () => {
  const types = [{ id: 4, typeName: '在途' }]
  const page = await mountPage(() => h(WorkRows, { form: workFormOf({ matterTypeId: 4 }), types }))
  expect(page.text()).toContain('联系人')
  expect(page.text()).not.toContain('子类型')
})

test.each([
  ['30', '2026-12-16T09:30'],
  ['0', undefined],
  ['', undefined],
])('the phone reminds of a plan at 10:00 with the reminder "%s" at %s', (reminderType, at) => {
  const remind = vi.spyOn(reminders, 'remind')
  const plan = { id: 7, planStartTime: '2026-12-16 10:00:00', matterTypeName: '客户拜访', reminderType }
  remindOf({ ...plan, planStartTime: undefined }) // leaves the phone's reminder alone
  remindOf(plan)
  expect(remind.mock.calls).toEqual([[7, '行程提醒', '10:00 客户拜访', at && new Date(at)]])
})
