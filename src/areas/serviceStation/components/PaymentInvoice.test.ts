import { expect, test } from 'vitest'
import { defineComponent, h, onMounted, ref } from 'vue'
import { busiTypes } from '@/api/serviceStation/payment'
import { mountPage } from '@/testing/page'
import { cast, orgs } from '@server/core/cast'
import { paymentOf, paymentOrders } from '@server/serviceStation/payment'
import { demoSaleId } from '@server/serviceStation/terminalSales/cast'
import { signInAs } from '@server/testing'
import PaymentInvoice from './PaymentInvoice.vue'

test('whoever asks for one invoice of several orders hears first of those that have nothing to invoice', async () => {
  await signInAs(cast.stationManager)
  const sale = paymentOf(busiTypes.sale, demoSaleId('offline'))!
  const coupons = paymentOrders.find(
    one => one.orgId === orgs.dealer.id && one.busiType === busiTypes.coupons,
  )!
  const host = defineComponent(() => {
    const sheet = ref<InstanceType<typeof PaymentInvoice>>()
    onMounted(() => sheet.value!.open(sale, [sale.id, coupons.id]))
    return () => h(PaymentInvoice, { ref: sheet })
  })
  const page = await mountPage(host)
  await page.shows(`订单 ${coupons.linkBusiNo} 暂无可开票金额`)
  expect(page.text()).not.toContain('抬头名称')
})
