import { flushPromises } from '@vue/test-utils'
import { range } from 'es-toolkit'
import { expect, test } from 'vitest'
import { h } from 'vue'
import type { CustomerListItem } from '@/api/customerBook'
import { changeTypes, optTypes, type PlanCustomer, type PlanIntention } from '@/api/monthPlans'
import { mountPage } from '@/testing/page'
import { changeTexts } from './changeTexts'
import CustomerRow from './CustomerRow.vue'
import PlanRow from './PlanRow.vue'
import { markedTrucks, rowsAfter, withEdited, withoutCustomer } from './rows'

const truck = (id: number | '', more?: Partial<PlanIntention>) => ({
  id,
  predictBuyCarId: `M${id}`,
  predictBuyCarName: '牵引车',
  buyNum: 2,
  ...more,
})
const row = (customerId: number, more?: Partial<PlanCustomer>) => ({
  customerId,
  customerName: `客户${customerId}`,
  ...more,
})
const marks = (entries: { optType?: unknown }[] = []) => entries.map(one => one.optType)

test('the marks of trucks outlast a second edit', () => {
  const original = [truck(1), truck(2, { optType: '2' }), truck(3, { optType: '3' }), truck(4), truck(5)]
  const edited = [truck(1, { buyNum: '2' }), truck(2), truck(4, { buyNum: '3' }), truck('', { optType: '1' })]
  expect(marks(markedTrucks(edited, original))).toEqual(['0', '2', '2', '1', '3', '3'])
})

test('a replacement takes the place of an unsaved row', () => {
  const rows = [row(1), row(2)]
  expect(rowsAfter(rows, { changeType: '2', selectCustomerItem: row(3), original: rows[0] })).toEqual([
    row(3),
    row(2),
  ])
})

test('a customer who is removed, chosen again and removed again keeps the reason of the first removal', () => {
  const changeLogReq = { changeType: changeTypes.remove, changeReason: '2', noNeedReason: '已购其他品牌' }
  const removed = row(1, { id: 10, optType: optTypes.removed, changeLogReq })
  expect(withoutCustomer([removed, row(1, { optType: optTypes.added })], 1)).toEqual([removed])
})

test('an edit that goes on after a restart brings back no customer who has left the plan since, but his replacement', () => {
  const { added, changed, unchanged } = optTypes
  const stored = (id: number, optType: string = unchanged) => row(id, { id, optType })
  const replacing = row(5, { id: 3, optType: changed, hasChangedCustomer: '1' })
  const former = [stored(1, changed), stored(2, changed), replacing, stored(4), row(6, { optType: added })]
  expect(withEdited([stored(1), stored(7)], former)).toEqual([former[0], stored(7), replacing, former[4]])
})

test('customer care outlasts a carry-over, and its edit leaves the same customer’s target alone', () => {
  const [cared, edited] = [2, 4].map(planVisitCount => row(1, { id: 10, planVisitCount }))
  const rows = rowsAfter([cared], { changeType: '4', selectCustomers: [row(1)] })
  expect(rowsAfter(rows, { changeType: '3', selectCustomerItem: edited, original: cared })).toEqual([
    row(1),
    edited,
  ])
})

test('a customer in care stands in the plan once, though he is handed back after it has loaded with him', () => {
  const cared = row(1, { id: 10, planVisitCount: 2 })
  const answer = { changeType: changeTypes.add, selectCustomerItem: cared }
  expect(rowsAfter(rowsAfter([row(1)], answer), answer)).toEqual([row(1), cared])
})

test('a sync keeps unsaved rows new, removes what its table has lost, and leaves all other rows alone', () => {
  const intentionList = [truck('')]
  const isSyncOrderCustomer = '1'
  const rows = [
    row(1, { intentionList }),
    row(2, { id: 20 }),
    row(3, { id: 30, isSyncOrderCustomer }),
    row(4, { isSyncOrderCustomer }),
    row(5, { planVisitCount: 2 }),
    row(6, { id: 60, optType: '0' }),
    row(7, { optType: '1' }),
  ]
  const after = rowsAfter(rows, {
    changeType: '4',
    appendCustomers: true,
    selectCustomers: [row(1, { intentionList }), row(2)],
  })
  expect(after.map(one => one.customerId)).toEqual([1, 2, 3, 6, 7, 5])
  expect(marks(after)).toEqual(['1', '2', '3', '0', '1', undefined])
  expect(marks(after[0].intentionList)).toEqual(['1'])
})

async function offered(customers: Partial<CustomerListItem>[], taken: unknown[] = []) {
  const book = { getCustomerList: async ({ pageSize = 0 }) => ({ list: customers.slice(0, pageSize) }) }
  const page = await mountPage(() =>
    h(CustomerRow, { book, taken, row: row(0), placeholder: '请选择' } as any),
  )
  await page.get('[role=button]').trigger('click')
  await flushPromises()
  return page.texts('[role=option]')
}

test('a plan that holds the first thirty customers still offers the others', async () => {
  const customers = range(1, 101).map(id => ({ id, name: `客户${id}` }))
  const names = await offered(
    customers,
    customers.slice(0, 50).map(one => one.id),
  )
  expect([names.length, names[0]]).toEqual([30, '客户51'])
})

test('two customers with one name are told apart by their numbers', async () => {
  const person = { name: 'Budi Santoso', customerCateName: '个人客户' }
  const [one, other] = await offered([
    { ...person, id: 1, phone: '0812345678' },
    { ...person, id: 2, phone: '0898765432' },
  ])
  expect([one, other]).toEqual([
    expect.stringContaining('个人客户 0812345678'),
    expect.stringContaining('0898765432'),
  ])
})

test.each<[Partial<PlanCustomer>, Partial<PlanCustomer>, string[]]>([
  [{ transportScale: '' }, { transportScale: 12 }, ['运力规模：-\n', '运力规模：12万吨/年\n']],
  [{ intentionList: [truck(1)] }, { intentionList: [truck(1, { optType: 0 })] }, ['', '']],
  [
    { haveStation: 0, haveStationPlan: 0 },
    { haveStation: 1, stationCount: 1, chargingGunCount: 8 },
    [
      '运营场景是否存在充换电站：否\n是否有建站计划：否\n',
      '运营场景是否存在充换电站：是\n充电站数量：1\n充电枪数量：8\n',
    ],
  ],
  [
    { haveStation: -1 },
    { haveStation: 0, haveStationPlan: 0 },
    ['', '运营场景是否存在充换电站：否\n是否有建站计划：否\n'],
  ],
  [
    { haveStation: 0, haveStationPlan: -1 },
    { haveStation: 0, haveStationPlan: 0 },
    ['', '是否有建站计划：否\n'],
  ],
])('the log tells what differs between %j and %j', (before, after, texts) => {
  expect(changeTexts(before, after)).toEqual(texts)
})

test.each([
  ['2027-01', '2027年01月 (本月需求客户)'],
  ['2027-02', '2027年02月'],
  ['', '待填写'],
])('in the plan for January a demand in "%s" reads %s', async (month, text) => {
  const demand = row(1, { buyMonth: month && `${month}-01 00:00:00` })
  const page = await mountPage(() => h(PlanRow, { row: demand, visitMonth: '2027-01', unit: '台' }))
  expect(page.text()).toContain(`需求月份：${text}销售目标`)
})
