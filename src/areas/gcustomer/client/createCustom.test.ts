import { flushPromises } from '@vue/test-utils'
import { expect, test, vi } from 'vitest'
import { internationalBook } from '@/api/gcustomer/crm'
import NewCustomer from '@/features/customerBook/pages/NewCustomer.vue'
import { endApp, mountPage, startAnew, switchApps, testRouter } from '@/testing/page'
import { internationalCast } from '@server/gcustomer/cast'
import { internationalMarket } from '@server/gcustomer/customers'
import { customerWith } from '@server/marketing/customerBook/customers'
import { makeResponsible } from '@server/marketing/customerBook/rights'
import { intercept, loseAnswer, person, signInAs } from '@server/testing'
import createCustom from './createCustom.vue'
import customDetail from './customDetail.vue'
import KnownCustomerDialog from './KnownCustomerDialog.vue'
import WorldAddressRows from './WorldAddressRows.vue'

const contact = { name: 'Anan', nationName: '66', phone: '812000111', sex: '男', position: '调度' }
const place = { province: 'THA', provinceName: '泰国', address: '港口大道9号' }

async function fill(customerCate: string, invoiceName: string) {
  await signInAs(internationalCast.representative)
  const page = await mountPage(createCustom, { customerCate })
  const { form } = page.getComponent(NewCustomer).props('customer')
  Object.assign(form, place, { name: '林海', nationName: '86', phone: '13705700009', source: '1' })
  Object.assign(form, { sceneType: '1', classification: '1', query: { invoiceName, eid: '' } })
  Object.assign(form.provinceCityAreaObj, place)
  Object.assign(form.params.contactInfos[0], contact, { decisionType: 1, decisionTypeName: '决策者' })
  return { page, form }
}

test('a person who was stored without an answer is known once the app is started anew, though only his address is corrected', async () => {
  const { page, form } = await fill('3', '')
  const { phone } = form
  loseAnswer(/addCustomer/)
  await page.tap('保存')
  await page.shows('网络超时')
  await startAnew()
  const next = await mountPage(createCustom, { customerCate: '3' })
  next.getComponent(NewCustomer).props('customer').form.provinceCityAreaObj.address = '12 Rama IV'
  await next.tap('保存')
  await next.shows('已有该个人客户信息')
  expect(internationalMarket.customers.all(one => one.phone === phone)).toHaveLength(1)
})

test('what a new company lacks in another tab is marked there, and so is the missing code of a phone number', async () => {
  const { page, form } = await fill('2', '暹罗湾矿运')
  const wrong = () => [
    page.get('[aria-selected=true]').text(),
    page.find('[data-wrong]').exists() && page.get('[data-wrong] .label').text(),
  ]
  form.provinceCityAreaObj.provinceName = ''
  await page.tap('保存')
  await expect.poll(() => wrong()).toEqual(['客户地址', '国家'])
  form.provinceCityAreaObj.provinceName = '泰国'
  form.params.contactInfos[0].nationName = ''
  await page.tap('保存')
  await expect.poll(() => wrong()).toEqual(['联系人', '区号'])
})

test('an address in another country no longer has the place that was chosen on the map', async () => {
  const { page, form } = await fill('2', '')
  Object.assign(form.provinceCityAreaObj, { latitude: 13.75, longitude: 100.5 })
  await page.tab('客户地址').trigger('click')
  const country = page.getComponent(WorldAddressRows).getComponent({ name: 'SearchRow' })
  country.vm.$emit('choose', { latinCode: 'VNM', name: '越南' })
  expect(form.provinceCityAreaObj).toMatchObject({ provinceName: '越南', latitude: null, longitude: null })
})

test('a company that is a customer already is named, though the server tells only whose it is', async () => {
  intercept(url => {
    if (/existCustomerName/.test(url))
      return Response.json({ data: { exsit: true, chargePerson: '苏晴', customerCate: '2' } })
  })
  const { page } = await fill('2', '东岸冷链物流')
  await page.tap('保存')
  await page.shows('已有该企业客户信息')
  expect(page.getComponent(KnownCustomerDialog).text()).toContain('公司名称东岸冷链物流')
})

test('the contact of a company whose name is taken keeps his number', async () => {
  const { page, form } = await fill('2', '东岸冷链物流')
  await page.tap('保存')
  await page.shows('已有该企业客户信息')
  await page.tap('取消')
  expect(form.params.contactInfos[0].phone).toBe(contact.phone)
})

test.each([
  ['his own', 'representative', '我知道了'],
  ['a colleague’s', 'colleague', '取消'],
] as const)(
  'a person can be added with a number that the user knows to be that of %s customer',
  async (_, owner, answer) => {
    const { page } = await fill('3', '')
    const phone = '13705700009'
    const contactInfos = [{ name: '林海', phone, nationName: '86' }]
    const fleet = { customerCate: 2, name: '林海车队', contactInfos }
    await person(internationalCast[owner])(internationalBook.addCustomer, fleet)
    await page.tap('保存')
    await page.shows('已有该企业客户信息')
    await page.tap(answer)
    const field = page.get('[placeholder=请输入手机号]')
    await field.setValue(phone)
    await field.trigger('blur')
    await flushPromises()
    expect(page.getComponent(KnownCustomerDialog).props('show')).toBe(false)
    await page.tap('保存')
    await expect.poll(() => internationalMarket.customers.find(one => one.phone === phone)).toBeTruthy()
  },
)

test("a colleague's customer is offered until he has opened, though the first answer gets lost", async () => {
  const { page } = await fill('3', '')
  const phone = '13705700009'
  const customer = { customerCate: 3, name: '林海', phone }
  await person(internationalCast.colleague)(internationalBook.addCustomer, customer)
  loseAnswer(/getAuthority/)
  await page.tap('保存')
  await page.shows('已有该个人客户信息')
  await page.tap('获取客户权限')
  await page.shows('网络超时')
  expect(page.getComponent(KnownCustomerDialog).props('show')).toBe(true)
  await page.tap('获取客户权限')
  const { id } = internationalMarket.customers.only({ phone })
  await expect.poll(() => testRouter.currentRoute.value.query.customId).toBe(String(id))
})

test('while somebody goes on typing, the app looks up whose number he has entered, and only the last one counts', async () => {
  const { page } = await fill('3', '')
  const phone = '13705700001'
  await person(internationalCast.colleague)(internationalBook.addCustomer, {
    customerCate: 3,
    name: '林海',
    phone,
  })
  intercept((url, { body }) => {
    if (/existCustomerPhone/.test(url) && !String(body).includes(phone)) return new Promise(() => {})
  })
  const type = async (number: string) => {
    const field = page.get('[placeholder=请输入手机号]')
    await field.setValue(number)
    await field.trigger('blur')
  }
  await type('13705700002')
  expect(page.find('.sending').exists()).toBe(false)
  await type(phone)
  await page.shows('已有该个人客户信息')
})

test('a company that came without an address can still get one after the phone has ended the app', async () => {
  const { page } = await fill('2', '暹罗湾矿运')
  await page.tap('保存')
  const { customers } = internationalMarket
  const { id } = await vi.waitUntil(() =>
    customers.find(one => one.contactInfos?.[0].phone === contact.phone),
  )
  customers.update(id, { province: '', provinceName: '', address: '' })
  async function open() {
    const detail = await mountPage(customDetail, { customId: String(id) })
    const tab = await vi.waitUntil(() => detail.tab('客户地址'))
    await tab.trigger('click')
    return detail.getComponent(WorldAddressRows).props()
  }
  Object.assign((await open()).address, place)
  await endApp()
  expect(await open()).toMatchObject({ address: place, disabled: false })
})

test('of two streets that are corrected at once, the colleague’s holds alone, and the user is told', async () => {
  await signInAs(internationalCast.representative)
  const { id } = await internationalBook.addCustomer({
    ...place,
    customerCate: 3,
    name: '林海',
    phone: '13705700009',
  })
  const page = await mountPage(customDetail, { customId: String(id) })
  const street = await vi.waitUntil(() =>
    page.findAll('textarea').find(one => one.element.value === place.address),
  )
  await street.setValue('港口大道19号')
  internationalMarket.customers.update(Number(id), { address: '港口大道29号' })
  await page.tap('保存')
  await page.shows('同事刚刚修改了相同的内容')
  expect(street.element.value).toBe('港口大道29号')
})

test.each([
  ['takes no more of what nobody could save', '', []],
  ['still has what was typed before', 'lin@example.com', [{ value: 'lin@example.com' }]],
])('the page of a customer who has gone to a colleague %s', async (_, typed, shown) => {
  await signInAs(internationalCast.representative)
  const customer = { ...place, customerCate: 3, name: '林海', phone: '13705700009' }
  const { id } = await internationalBook.addCustomer(customer)
  const page = await mountPage(customDetail, { customId: String(id) })
  const email = () => page.find<HTMLInputElement>('[placeholder=请输入客户邮箱]')
  await vi.waitUntil(() => email().exists())
  if (typed) await email().setValue(typed)
  const { colleague } = internationalCast
  makeResponsible(internationalMarket, customerWith(internationalMarket, Number(id)), colleague.memberId)
  await switchApps()
  await page.shows(`责任人${colleague.name}`)
  expect(page.findAll('[placeholder=请输入客户邮箱]').map(one => one.element)).toMatchObject(shown)

  makeResponsible(
    internationalMarket,
    customerWith(internationalMarket, Number(id)),
    internationalCast.representative.memberId,
  )
  await switchApps()
  await page.shows(`责任人${internationalCast.representative.name}`)
  expect(email().element.value).toBe(typed)
})
