import { expect, test, vi } from 'vitest'
import { salesBook } from '@/api/marketing/crm'
import { results } from '@/features/customerBook/results'
import { simulate } from '@/device/platform'
import DateRow from '@/kit/form/DateRow.vue'
import LocateRow from '@/kit/places/LocateRow.vue'
import { endApp, mountPage, switchApps } from '@/testing/page'
import { cast } from '@server/core/cast'
import { salesMarket } from '@server/marketing/salesCustomers'
import { allAnswered, intercept, signInAs } from '@server/testing'
import TomorrowPlan from './index.vue'

test('a visit leads to its customer, not to where the phone finds itself, also when that takes long', async () => {
  await signInAs(cast.salesperson)
  const [{ id }] = (await salesBook.getCustomerList({ pageNum: 1, pageSize: 1 })).list
  const { provinceName, cityName, areaName, address } = await salesBook.companyDetail({ id })
  simulate({ position: { longitude: 116.4, latitude: 39.9, after: 1000 } })
  const page = await mountPage(TomorrowPlan)
  await page.row('客户').trigger('click')
  results.visitData.set({ id })
  await switchApps()
  await page.shows(`目的地${provinceName} ${cityName} ${areaName}`)
  await new Promise(resolve => setTimeout(resolve, 1200))
  expect(page.getComponent(LocateRow).props()).toMatchObject({
    names: `${provinceName} ${cityName} ${areaName}`,
    street: address,
  })
})

test('a destination that is entered while the chosen customer is on his way stays when he comes', async () => {
  await signInAs(cast.salesperson)
  simulate({ position: 'refused' })
  const [customer] = (await salesBook.getCustomerList({ pageNum: 1, pageSize: 1 })).list
  let answer!: () => void
  const asked = new Promise<void>(resolve => (answer = resolve))
  intercept(url => (url.includes('getDecisionMaker') ? asked.then(() => undefined) : undefined))
  const page = await mountPage(TomorrowPlan)
  await page.row('客户').trigger('click')
  results.visitData.set({ ...customer, orgName: '路边物流有限公司' })
  await switchApps()
  await page.shows('路边物流有限公司')
  await page.get('[placeholder="请输入详细地址"]').setValue('工地北门')
  answer()
  await expect.poll(() => page.row('被拜访人').text()).not.toContain('暂无')
  expect(page.getComponent(LocateRow).props('street')).toBe('工地北门')
})

test('a visit no longer leads to the customer who was chosen before', async () => {
  await signInAs(cast.salesperson)
  simulate({ position: 'refused' })
  const [{ id }, other] = (await salesBook.getCustomerList({ pageNum: 1, pageSize: 2 })).list
  const { address } = await salesBook.companyDetail({ id })
  intercept(url =>
    url.endsWith(`companyDetail?id=${other.id}`) ? Response.json({ code: 200, data: {} }) : undefined,
  )
  const page = await mountPage(TomorrowPlan)
  const destination = () => page.getComponent(LocateRow).props('street')
  const choose = async (customer: { id: typeof id }) => {
    await page.row('客户').trigger('click')
    results.visitData.set(customer)
    await switchApps()
  }
  await choose({ id })
  await expect.poll(destination).toBe(address)
  await choose(other)
  await page.shows(other.name)
  await allAnswered()
  expect(destination()).toBe('')
})

test("a destination stays when the phone can't tell where it is", async () => {
  await signInAs(cast.salesperson)
  simulate({ position: 'refused' })
  const page = await mountPage(TomorrowPlan)
  const row = page.getComponent(LocateRow)
  row.vm.$emit('change', { province: '33', cityValue: '浙江省', address: '工业路3号' })
  await page.get('.locate').trigger('click')
  await expect.poll(() => page.find('.locate.busy').exists()).toBe(false)
  expect(row.props()).toMatchObject({ names: '浙江省', street: '工业路3号' })
})

test('a day that the user has chosen stays overnight, though it was the one proposed', async () => {
  vi.setSystemTime('2026-12-31 18:00')
  await signInAs(cast.salesperson)
  const page = await mountPage(TomorrowPlan)
  await page.getComponent(DateRow).setValue('2027-01-01 00:00:00')
  vi.setSystemTime('2027-01-01 08:00')
  await switchApps()
  expect(page.getComponent(DateRow).text()).toContain('2027-01-01')
})

test('a customer reaches the card that he was chosen for, though the phone has ended the app meanwhile', async () => {
  await signInAs(cast.salesperson)
  const [one, other] = (await salesBook.getCustomerList({ pageNum: 1, pageSize: 2 })).list
  const open = async () => {
    const page = await mountPage(TomorrowPlan)
    const rows = () => page.findAll('.row').filter(row => row.text().startsWith('客户'))
    return { page, rows }
  }
  let { page, rows } = await open()
  await rows()[0].trigger('click')
  await endApp()
  results.visitData.set(one)
  ;({ page, rows } = await open())
  expect(rows()[0].text()).toContain(one.name)

  page.getComponent(LocateRow).vm.$emit('change', { province: '33', cityValue: '浙江省', address: '1号' })
  await page.get('textarea').setValue('介绍车型')
  await page.tap('新增')
  await rows()[1].trigger('click')
  await endApp()
  results.visitData.set(other)
  ;({ page, rows } = await open())
  expect(rows().map(row => row.text())).toEqual([one, other].map(({ name }) => expect.stringContaining(name)))
})

test('of several planned visits, the one whose customer a colleague has got meanwhile is marked', async () => {
  await signInAs(cast.salesperson)
  const customers = (await salesBook.getCustomerList({ pageNum: 1, pageSize: 2 })).list
  const page = await mountPage(TomorrowPlan)
  for (const [index, customer] of customers.entries()) {
    if (index) await page.tap('新增')
    await page
      .findAll('.row')
      .findLast(row => row.text().startsWith('客户'))!
      .trigger('click')
    results.visitData.set(customer)
    await switchApps()
    await allAnswered()
    await page.findAll('textarea').at(-1)!.setValue('确认交车时间')
  }
  const { id } = customers[1]
  salesMarket.customers.update(Number(id), { accountId: cast.secondSalesperson.memberId, assistantIds: [] })
  await page.tap('提交')
  await page.shows('拜访2的客户已不由您负责')
  const marked = await vi.waitUntil(() =>
    page.findAll('.card').find(one => one.find('[data-wrong]').exists()),
  )
  expect(marked.text()).toMatch(/^拜访2.*客户/)
})
