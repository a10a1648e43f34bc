import { flushPromises } from '@vue/test-utils'
import { expect, test } from 'vitest'
import { getPaymentList, paymentStatuses, payWays, type PaymentRow } from '@/api/serviceStation/payment'
import { saveReceiptVoucher } from '@/api/serviceStation/receiptVoucher'
import { EventBus } from '@/runtime/emitter'
import { mountPage } from '@/testing/page'
import { plus } from '@/utils/money'
import { cast, orgs } from '@server/core/cast'
import { demoPhoto } from '@server/core/files'
import { paymentOrders, toCents } from '@server/serviceStation/payment'
import { bankFlows, leftOf, newFlow } from '@server/serviceStation/payment/flows'
import { intercept, signInAs } from '@server/testing'
import batchCreate from './batchCreate.vue'

test('a transfer pays several orders at once, if it is enough for all', async () => {
  await signInAs(cast.stationManager)
  const { unpaid, paid } = paymentStatuses
  const query = { linkBusiNo: '', status: unpaid, payWay: payWays.offline }
  const { list } = await getPaymentList({ ...query, pageNum: 1, pageSize: 10 })
  const [dear, middle, cheap] = list.toSorted((a, b) => b.remainToPayAmount - a.remainToPayAmount)
  const flow = bankFlows.insert(
    newFlow({
      orgId: orgs.dealer.id,
      bankAccountName: dear.customerName,
      bankAccountNo: '6222020200005678',
      cents: toCents(plus(dear.remainToPayAmount, cheap.remainToPayAmount)),
      postScript: '',
    }),
  )
  const { statementCode } = flow
  // The page offers the voucher of the first part again.
  const papers = { statementCode, voucherFileUrl: demoPhoto('回单'), thirdFileUrl: '', remark: '' }
  await saveReceiptVoucher({ ...papers, paymentOrderId: cheap.id, withdrawalAmount: 1 })

  const page = await mountPage(batchCreate, { statementCode })
  async function pay(orders: PaymentRow[], said: string) {
    EventBus.emit('ordersSelected', orders)
    await flushPromises()
    await page.tap('提交')
    await expect.poll(() => page.text()).toContain(said)
    return orders.map(({ id }) => paymentOrders.get(id)!.status)
  }
  let isOver = true
  const ended = () =>
    new Response(JSON.stringify({ code: 101022, causeMessage: '登录已过期' }), { status: 401 })
  intercept(url => (isOver && url.includes('submit-voucher') ? ended() : undefined))
  expect(await pay([cheap], '登录已过期')).toEqual([unpaid])
  expect(page.text()).not.toContain('提交失败')
  isOver = false
  await signInAs(cast.stationManager)
  expect(await pay([dear, middle], '超过了流水的可用金额')).toEqual([unpaid, unpaid])
  expect(await pay([dear, cheap], '批量解款成功')).toEqual([paid, paid])
  expect(leftOf(flow)).toBe(0)
})
