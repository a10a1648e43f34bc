import { expect, test } from 'vitest'
import { defineComponent, h, onMounted, ref } from 'vue'
import { isComplete } from '@/api/serviceStation/invoice'
import { endApp, mountPage } from '@/testing/page'
import { cast } from '@server/core/cast'
import { demoSaleId } from '@server/serviceStation/terminalSales/cast'
import { signInAs } from '@server/testing'
import SaleInvoice from './SaleInvoice.vue'

const emailBox = 'input[placeholder=请输入电子邮箱]'
async function openSheet() {
  const host = defineComponent(() => {
    const sheet = ref<InstanceType<typeof SaleInvoice>>()
    onMounted(() => sheet.value!.open(demoSaleId('paidByPerson')))
    return () => h(SaleInvoice, { ref: sheet })
  })
  const page = await mountPage(host)
  await page.shows('抬头名称')
  return page
}

test('what was typed for an invoice is there again after the phone has ended the app', async () => {
  await signInAs(cast.stationManager)
  await (await openSheet()).get(emailBox).setValue('finance@example.com')
  await endApp()
  expect((await openSheet()).get<HTMLInputElement>(emailBox).element.value).toBe('finance@example.com')
})

test.each([
  ['ENTERPRISE', { phone: '' }, false],
  ['ENTERPRISE', {}, true],
  ['INDIVIDUAL', { address: '', bank: '', bankAccount: '', phone: '' }, true],
  ['INDIVIDUAL', { email: '' }, false],
  ['', {}, false],
])('whether an invoice for "%s" can be asked for without %o', (orgType, empty, can) => {
  const whole = { address: '港城路1号', bank: '岚川银行', bankAccount: '6200', email: 'a@b.cn', phone: '138' }
  expect(isComplete({ orgType, ...whole, ...empty })).toBe(can)
})
