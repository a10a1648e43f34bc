import { flushPromises } from '@vue/test-utils'
import { expect, test } from 'vitest'
import { h, ref } from 'vue'
import { blankCustomer, invoiceFlags, type CustomInfo, type InvoiceFlag } from '@/api/serviceStation/customer'
import { mountPage } from '@/testing/page'
import { cast } from '@server/core/cast'
import { intercept, signInAs } from '@server/testing'
import CustomerRows from './CustomerRows.vue'

test('a search for companies that fails doesn’t say that there is none', async () => {
  await signInAs(cast.serviceAdvisor)
  let isDown = true
  intercept(url => (isDown && /company/i.test(url) ? new Response('', { status: 502 }) : undefined))
  const page = await mountPage({ render: () => h(CustomerRows, { modelValue: blankCustomer('ENTERPRISE') }) })
  await page.get('[role=button]').trigger('click')
  await flushPromises()
  expect(page.text()).not.toContain('没有找到该公司')
  isDown = false
  await page.tap('重试')
  expect(page.findAll('[role=option]').length).toBeGreaterThan(1)
})

/** Shows the rows for a payer, and keeps what is entered. */
async function openRows(payer: CustomInfo, flag?: InvoiceFlag) {
  await signInAs(cast.serviceAdvisor)
  const customer = ref(payer)
  const invoiceFlag = ref(flag)
  const page = await mountPage({
    render: () =>
      h(CustomerRows, {
        modelValue: customer.value,
        'onUpdate:modelValue': changed => (customer.value = changed),
        invoiceFlag: invoiceFlag.value,
        'onUpdate:invoiceFlag': changed => (invoiceFlag.value = changed),
      }),
  })
  return { page, customer, invoiceFlag }
}

test.each([
  ['企业', '个人', invoiceFlags.wanted],
  ['企业', '个人', invoiceFlags.unwanted],
  ['不需要', '需要', invoiceFlags.wanted],
])('whoever has tapped %s by mistake finds the payer again with %s (%i)', async (mistake, back, flag) => {
  const payer = { ...blankCustomer('INDIVIDUAL'), personName: '周建国', personIdCard: '330106198001011234' }
  const { page, customer, invoiceFlag } = await openRows(payer, flag)
  await page.tap(mistake)
  expect(customer.value).toEqual(blankCustomer(customer.value.orgType))
  await page.tap(back)
  expect([customer.value, invoiceFlag.value]).toEqual([payer, flag])
})

test('whoever wants an invoice after all finds what is known of the payer', async () => {
  const payer = { ...blankCustomer('INDIVIDUAL'), personName: '周建国', telephone: '13805710001' }
  const { page, customer } = await openRows(payer, invoiceFlags.unwanted)
  await page.tap('需要')
  expect(customer.value).toEqual(payer)
})

test('a company that no list has can be named after another was chosen', async () => {
  const { page, customer } = await openRows(blankCustomer('ENTERPRISE'))
  const openList = async () => {
    await page.get('[role=button]').trigger('click')
    await expect.poll(() => page.findAll('[role=option]').length).toBeGreaterThan(0)
  }
  await openList()
  await page.get('[role=option]').trigger('click')
  await page.tap('确认')
  expect(customer.value.businessLicenseNo).toBeTruthy()
  await openList()
  await page.get('input[placeholder=请输入公司名称]').setValue('路边车队')
  await page.tap('确认')
  expect(customer.value).toEqual({ ...blankCustomer('ENTERPRISE'), companyName: '路边车队' })
})
