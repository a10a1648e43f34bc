import { flushPromises } from '@vue/test-utils'
import { pick } from 'es-toolkit'
import { beforeEach, expect, test, vi } from 'vitest'
import { customerCates } from '@/api/customerBook'
import { tenantBook } from '@/api/tenantMarketing/crm'
import { encounterStatuses, receptionKinds, receptions } from '@/api/tenantMarketing/encounters'
import DateRow from '@/kit/form/DateRow.vue'
import DictRow from '@/kit/form/DictRow.vue'
import PhotoGrid from '@/kit/media/PhotoGrid.vue'
import { shownModals } from '@/runtime/feedback'
import { pressBack } from '@/runtime/stack'
import { endApp, mountPage, type Page } from '@/testing/page'
import { nowText } from '@server/core/clock'
import { breakDown, decideApproval, intercept, loseAnswer, person, signInAs } from '@server/testing'
import { tenantCast } from '@server/tenantMarketing/cast'
import { tenantMarket } from '@server/tenantMarketing/customers'
import Reception from './reception-add/index.vue'

beforeEach(() => signInAs(tenantCast.officer))

async function show(query: Record<string, string>) {
  const page = await mountPage(Reception, query)
  return {
    page,
    fill: (placeholder: string, text: string) => page.get(`[placeholder=${placeholder}]`).setValue(text),
    async tap(text: string) {
      const button = page.findAll('button').find(one => one.text() === text)!
      await button.trigger('click')
      await flushPromises()
      shownModals.forEach(one => one.answer(true))
    },
    sees: (text: string) => expect.poll(() => document.body.textContent).toContain(text),
  }
}

test('a new reception whose answer got lost stays when the next one is written over it', async () => {
  loseAnswer(/addReceiption/)
  const { page, fill, tap, sees } = await show({ type: 'add', customerType: '1' })
  const category = page.findAllComponents(DictRow).find(row => row.text().includes('接待类别'))!
  category.vm.$emit('update:modelValue', '1')
  await fill('请输入客户名称', '恒远')
  await tap('保存')
  await sees('网络超时')
  await fill('请输入客户名称', '恒远物流')
  await tap('保存')
  await sees('操作成功')
  const { list } = await receptions.list({ pageNum: 1, pageSize: 9, nameOrPhone: '恒远' })
  expect(list.map(one => one.name)).toEqual(['恒远物流', '恒远'])
})

const openOne = async () => {
  const { list } = await receptions.list({ pageNum: 1, pageSize: 1, receiptionStatus: '1' })
  return receptions.detail({ receiptionId: list[0].receiptionId })
}

test('its photo outlives the app with what was typed', async () => {
  const { receiptionId } = await openOne()
  const open = () => show({ type: 'edit', id: receiptionId! })
  const photosOf = ({ page }: Awaited<ReturnType<typeof open>>) =>
    page.getComponent(PhotoGrid).props('photos')!
  photosOf(await open()).splice(0, 1, { url: '/files/desk.jpg' })
  await endApp()
  const again = await open()
  expect(photosOf(again)).toMatchObject([{ url: '/files/desk.jpg' }])
  photosOf(again).splice(0)
  await again.tap('保存')
  await again.sees('操作成功')
  expect((await receptions.detail({ receiptionId })).receiptionUrl).toBeFalsy()
})

test('its corrected time outlives the app, too', async () => {
  const { receiptionId } = await openOne()
  const timeRow = async () => {
    const { page } = await show({ type: 'edit', id: receiptionId! })
    return page.findAllComponents(DateRow).find(row => row.text().includes('接待时间'))!
  }
  ;(await timeRow()).vm.$emit('update:modelValue', '2026-01-05 09:30:00')
  await endApp()
  expect((await timeRow()).props('modelValue')).toBe('2026-01-05 09:30:00')
})

test('what was typed about a reception until that was ended elsewhere can still be read', async () => {
  const reception = await openOne()
  const { page, fill, tap, sees } = await show({ type: 'edit', id: reception.receiptionId! })
  const end = { receiptionStatus: encounterStatuses.done, receiptionRemark: '看了三号楼' }
  await receptions.edit({ ...reception, ...end })
  await fill('请输入接待总结', '看了四号楼')
  await tap('接待结束')
  await sees('该接待已结束')
  await sees('接待详情')
  await sees('已提交或已结束，不能再修改')
  expect(page.text()).toContain('看了四号楼')
  expect(pressBack(), 'asks about what can no longer be saved').toBe(false)
})

test('a customer who is typed before the list has come stays, and a stranger goes once it has', async () => {
  let answer = () => {}
  intercept(url =>
    url.includes('getCustomerList') ? new Promise<void>(resolve => (answer = resolve)) : undefined,
  )
  const page = await mountPage(Reception, { type: 'add', customerType: '2' })
  const name = await vi.waitUntil(() =>
    page.find<HTMLInputElement>('[role=combobox] input, input[role=combobox]'),
  )
  for (const [typed, kept] of [
    ['葛春燕', '葛春燕'],
    ['路人', ''],
  ]) {
    await name.trigger('focus')
    await name.setValue(typed)
    await name.trigger('blur')
    expect(name.element.value).toBe(typed)
    answer()
    await expect.poll(() => name.element.value).toBe(kept)
  }
})

test("whoever came again keeps his name, though he is a colleague's customer by now", async () => {
  const name = '葛春燕'
  await receptions.add({
    name,
    customerCate: customerCates.person,
    receiptionCustomer: receptionKinds.again,
    receiptionType: '1',
    receiptionTime: nowText(),
    receiptionStatus: encounterStatuses.open,
  })
  const ask = person(tenantCast.manager)
  const { list } = await ask(tenantBook.getCustomerPoolList, { pageNum: 1, pageSize: 1, nameOrPhone: name })
  const { memberId: accountId } = tenantCast.colleague
  await ask(tenantBook.submitCustomerAssignAudit, {
    toAssignCustomers: [{ customerId: list[0].id }],
    accountId,
  })
  decideApproval(name)

  const [{ receiptionId }] = (await receptions.list({ pageNum: 1, pageSize: 1, nameOrPhone: name })).list
  const page = await mountPage(Reception, {
    type: 'edit',
    id: receiptionId!,
    customerType: receptionKinds.again,
  })
  const field = await vi.waitUntil(() =>
    page.find<HTMLInputElement>('input[role=combobox], [role=combobox] input'),
  )
  await expect.poll(() => field.element.value).toBe(name)
  await field.trigger('focus')
  await flushPromises()
  await field.trigger('blur')
  expect(field.element.value).toBe(name)
})

async function everyCustomer() {
  const { list } = await tenantBook.getCustomerList({ pageNum: 1, pageSize: 99 })
  return Promise.all(list.map(({ id }) => tenantBook.companyDetail({ id })))
}

async function choose(page: Page, { name }: { name: string }, phone = '') {
  const field = page.get<HTMLInputElement>('[role=combobox] input, input[role=combobox]')
  await field.trigger('focus')
  await field.setValue(name)
  const option = () => page.findAll('[role=option]').find(one => one.text().includes(phone))
  await (await vi.waitUntil(option)).trigger('click')
  await flushPromises()
}

test.each(['add', 'edit'])(
  "a customer who asks for nothing doesn't get the demand of the one chosen before: %s",
  async type => {
    const all = await everyCustomer()
    const known = all.find(one => one.customerDemandZsyDTO?.demandArea)!
    const stored = await openOne()
    await receptions.edit({ ...stored, name: known.name, customerDemandZsyDTO: { demandArea: '99' } })
    const page = await mountPage(Reception, {
      type,
      customerType: receptionKinds.again,
      id: stored.receiptionId!,
    })
    const input = () => page.get<HTMLInputElement>('[placeholder=请输入意向面积]')
    const area = () => input().element.value
    if (type === 'add') {
      await choose(page, known)
      await expect.poll(() => area()).toBe(known.customerDemandZsyDTO!.demandArea)
      await input().setValue('99')
    }
    await choose(page, known)
    expect(area()).toBe('99')
    await page.get('[aria-label=清除]').trigger('click')
    expect(area()).toBe('')
    await choose(page, known)
    await expect.poll(() => area()).toBe(known.customerDemandZsyDTO!.demandArea)
    await choose(
      page,
      all.find(one => !one.customerDemandZsyDTO)!,
    )
    await expect.poll(() => area()).toBe('')
  },
)

test.each(['add', 'edit'])(
  'of two customers with one name, each brings his own number and demand: %s',
  async type => {
    const all = await everyCustomer()
    const [known, other] = all.filter(one => one.phone && one.customerDemandZsyDTO?.demandArea)
    tenantMarket.customers.update(Number(other.id), { name: known.name })
    const stored = await openOne()
    await receptions.edit({ ...stored, ...pick(known, ['name', 'phone', 'customerDemandZsyDTO']) })
    const page = await mountPage(Reception, {
      type,
      customerType: receptionKinds.again,
      id: stored.receiptionId!,
    })
    const valueOf = (placeholder: string) =>
      page.get<HTMLInputElement>(`[placeholder=${placeholder}]`).element.value
    for (const { name, phone, customerDemandZsyDTO } of [other, known]) {
      await choose(page, { name: known.name }, phone)
      await vi.waitFor(() => expect(valueOf('请输入客户电话'), name).toBe(phone))
      expect(valueOf('请输入意向面积')).toBe(customerDemandZsyDTO!.demandArea)
    }
  },
)

test("a company that comes again brings its contact's number", async () => {
  const company = (await everyCustomer()).find(one => !one.phone)!
  const page = await mountPage(Reception, { type: 'add', customerType: receptionKinds.again })
  await choose(page, company)
  const phone = page.get<HTMLInputElement>('[placeholder=请输入客户电话]')
  await expect.poll(() => phone.element.value).toMatch(/^1\d{10}$/)
})

test.each(['another one, whose data fail to load', 'nobody, after the phone has ended the app'])(
  'the number of a customer who was chosen by mistake goes with the choice of %s',
  async next => {
    const open = () => mountPage(Reception, { type: 'add', customerType: receptionKinds.first })
    const { list } = await tenantBook.getCustomerList({ pageNum: 1, pageSize: 99 })
    const all = await Promise.all(list.map(({ id }) => tenantBook.companyDetail({ id })))
    const [known, other] = all.filter(one => one.phone)
    let page = await open()
    const phone = () => page.get<HTMLInputElement>('[placeholder=请输入客户电话]').element.value
    await choose(page, known)
    await expect.poll(() => phone()).not.toBe('')
    if (next.startsWith('another')) {
      breakDown(new RegExp(`companyDetail.*id=${other.id}`))
      await choose(page, other)
    } else {
      await endApp()
      page = await open()
      expect(phone()).not.toBe('')
      await page.get('[aria-label=清除]').trigger('click')
    }
    await expect.poll(() => phone()).toBe('')
  },
)
