import { expect, onTestFinished, test } from 'vitest'
import { defineComponent, reactive } from 'vue'
import { storage } from '@/device/storage'
import { createRequest } from '@/request'
import { resumeTries, sendTogether } from '@/request/repeats'
import { mountPage } from '@/testing/page'
import { asKeptNow } from './earlierInput'
import { inputs } from './keptInput'
import { useUnsaved } from './useUnsaved'

test('what an earlier version of the app has kept under another name comes back once', async () => {
  onTestFinished(inputs.remove)
  const input = { loaded: { reason: '' }, typed: { reason: '夜间救援' }, time: Date.now() }
  inputs.set({ 'application/7/undefined': input })
  async function open() {
    const form = reactive({ reason: '' })
    const setup = () => (useUnsaved('application/of7', () => form), () => null)
    await mountPage(defineComponent(setup))
    return form.reason
  }
  expect(await open()).toBe('夜间救援')
  expect(await open()).toBe('')
})

test.each(['a', 'b'])(
  'what it has sent in vain is sent again as the same entry, or corrected by %s',
  async text => {
    storage.set('Token', 'token')
    const sent = { address: 'post /shopApiPrefix/x', body: '{"text":"a"}', key: 'k', replaced: [], input: '' }
    const { note } = asKeptNow({ note: { loaded: {}, typed: {}, tries: [sent] as never, time: 0 } })!
    const request = createRequest(async (_, { headers }) => {
      expect(headers['Replaced-Key'] ?? headers['Idempotency-Key']).toBe('k')
      return new Response('{}')
    })
    const { page } = await mountPage(defineComponent(() => () => null))
    resumeTries(page, note.tries!)
    await sendTogether(page, () => request('post', 'x', { text }), { sendsInput: true })
    expect.assertions(1)
  },
)

const plan = (goal: number) => JSON.stringify({ marketShare: '30', targets: [{ customerId: 5, goal }] })

test.each([
  ['stationReview/7', 'stationReview/7/', { more: '' }, { more: '很快' }, { more: '' }, { more: '很快' }],
  ['bootOrder/7/svcdesk/15', 'bootOrder/svcdesk/7', {}, { plate: '浙A' }, {}, { plate: '浙A' }],
  [
    '/marketing/crm/customer/7',
    '/marketing/crm/customer/7',
    { entered: '' },
    { entered: '[{"name":"","phone":""},{"name":"海川","phone":""}]' },
    { name: '', phone: '' },
    { name: '海川', phone: '' },
  ],
  [
    '/marketing/crm/customer/8',
    '/marketing/crm/customer/8',
    { entered: '{"name":"","phone":""}' },
    { entered: '{"name":"海川","phone":""}' },
    { name: '', phone: '' },
    { name: '海川', phone: '' },
  ],
  [
    '/gcustomer/monthPlan/2027-01',
    '/gcustomer/monthPlan/2027-01',
    { entered: plan(1) },
    { entered: plan(2) },
    { marketShare: '30', targets: { 'row 5': '{"customerId":5,"goal":1}' } },
    { marketShare: '30', targets: { 'row 5': '{"customerId":5,"goal":2}' } },
  ],
])('reads what an earlier version of the app has kept as %s', (before, now, loaded, typed, ...fields) => {
  const [loadedNow, typedNow] = fields
  expect(asKeptNow({ [before]: { loaded, typed, time: 0 } })).toEqual({
    [now]: { loaded: loadedNow, typed: typedNow, time: 0 },
  })
})
