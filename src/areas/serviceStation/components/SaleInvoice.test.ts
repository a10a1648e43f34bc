import { expect, test } from 'vitest'
import { defineComponent, h, onMounted, ref } from 'vue'
import { createInvoice } from '@/api/serviceStation/invoice'
import { shownToast } from '@/runtime/feedback'
import { mountPage } from '@/testing/page'
import { cast } from '@server/core/cast'
import { invoices } from '@server/serviceStation/payment/invoicing'
import { demoSaleId } from '@server/serviceStation/terminalSales/cast'
import { loseAnswer, signInAs } from '@server/testing'
import SaleInvoice from './SaleInvoice.vue'

test('an invoice that is corrected after a lost answer is asked for once', async () => {
  await signInAs(cast.stationManager)
  const host = defineComponent(() => {
    const sheet = ref<InstanceType<typeof SaleInvoice>>()
    onMounted(() => sheet.value!.open(demoSaleId('paidByPerson')))
    return () => h(SaleInvoice, { ref: sheet })
  })
  const before = invoices.all().length
  const page = await mountPage(host)
  await expect.poll(() => page.text()).toContain('抬头名称')
  loseAnswer(new RegExp(createInvoice.path))
  for (const [email, told] of [
    ['finance@example.co', '获取配件清单时报错'],
    ['finance@example.com', '开票成功'],
  ]) {
    await page.get('input[placeholder=请输入电子邮箱]').setValue(email)
    await page.tap('确定')
    await expect.poll(() => shownToast.value?.message).toBe(told)
  }
  expect(invoices.all().slice(before)).toMatchObject([{ form: { email: 'finance@example.com' } }])
})
