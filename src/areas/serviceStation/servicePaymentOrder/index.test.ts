/*
 * Mounts the list of payment orders against the test server and checks when a card offers an
 * invoice. The tests sign in first, since both the page and the direct API calls act for that
 * user. They then match a card with its row through a number in the card's text, and change the
 * server's records directly to bring about the case in question.
 */
import { expect, test, vi } from 'vitest'
import { invoiceFlags } from '@/api/serviceStation/customer'
import { createServiceInvoice, getServiceInvoiceDetail } from '@/api/serviceStation/invoice'
import { getPaymentList, paymentStatuses, payWays, takesInvoice } from '@/api/serviceStation/payment'
import RecordCard from '@/kit/list/RecordCard.vue'
import { topPopup } from '@/runtime/popups'
import { mountPage } from '@/testing/page'
import { cast } from '@server/core/cast'
import { paymentOrders } from '@server/serviceStation/payment'
import { invoices } from '@server/serviceStation/payment/invoicing'
import { person, signInAs } from '@server/testing'
import index from './index.vue'

test('an invoice that a colleague has asked for meanwhile is no longer offered after the refusal', async () => {
  await signInAs(cast.serviceAdvisor)
  const page = await mountPage(index)
  // Takes the page or a single card, so one search serves both to wait for the list and to look
  // into a card.
  const buttonIn = (card: { findAll: typeof page.findAll }) =>
    card.findAll('button').find(one => one.text() === '申请开票')
  await expect.poll(() => buttonIn(page)).toBeTruthy()
  // The button itself serves as the truth value here, so this is the first card that has one.
  const card = page.findAllComponents(RecordCard).find(buttonIn)!
  const { list } = await getPaymentList({ linkBusiNo: '', status: '', pageNum: 1, pageSize: 100 })
  // The row behind the card is found by its number, because the colleague needs the id, which the
  // card's text need not show.
  const { id, linkBusiNo } = list.find(row => card.text().includes(row.linkBusiNo))!
  await buttonIn(card)!.trigger('click')
  await expect.poll(() => page.find('input[placeholder=请输入电子邮箱]').exists()).toBe(true)

  const colleague = person(cast.stationManager)
  // The history is split off so that its fields can be laid over the title's as plain form fields.
  const { invoiceHistoryInfo, ...title } = await colleague(getServiceInvoiceDetail, { id })
  const contact = { address: '港城路1号', bank: '岚川银行', bankAccount: '6200', phone: '13800138000' }
  // Later spreads win: the history overrides the made-up contact, and the email and flag at the
  // end override both.
  const form = { ...title, ...contact, ...invoiceHistoryInfo, email: 'a@b.cn', rememberFlag: 0 }
  // This must be finished before the page sends its own form, so that the page's request comes
  // second and is refused.
  expect(await colleague(createServiceInvoice, { ...form, orderId: id })).toBeFalsy()
  for (const [name, text] of Object.entries({
    注册地址: 'a',
    开户银行: 'b',
    银行账户: '1',
    电子邮箱: 'a@b.cn',
    联系电话: '138',
  })) {
    const box = page.find(`input[placeholder=请输入${name}]`)
    // Inputs that the form doesn't show are skipped, so the loop holds whichever of the five are
    // there.
    if (box.exists()) await box.setValue(text)
  }
  await page.tap('确定')
  await page.shows(`订单 ${linkBusiNo} 已申请开票`)
  // The form has to be gone first; the same card is then searched again for its button.
  await expect.poll(() => topPopup()).toBeUndefined()
  expect(buttonIn(card)).toBeUndefined()
})

test('a sale that was paid back is no longer offered an invoice', async () => {
  await signInAs(cast.serviceAdvisor)
  const { list } = await getPaymentList({ linkBusiNo: '', status: '', pageNum: 1, pageSize: 100 })
  const { id, orderNo } = list.find(row => row.payWay === payWays.offline && !row.invoiceFlag)!
  // The status changes before the page is mounted, so the page's first load already brings the
  // refund.
  paymentOrders.update(id, { status: paymentStatuses.refunded })
  const page = await mountPage(index)
  const card = await vi.waitUntil(() =>
    page.findAllComponents(RecordCard).find(one => one.text().includes(orderNo)),
  )
  expect(card.text()).toContain('已退款')
  // Finding the status above proves that the card has its content, so the missing words can't come
  // from a card still empty.
  expect(card.text()).not.toContain('申请开票')
})

test('whoever has paid without his identity card gets an invoice all the same', async () => {
  await signInAs(cast.serviceAdvisor)
  const { list } = await getPaymentList({ linkBusiNo: '', status: '', pageNum: 1, pageSize: 100 })
  const { id, orderNo } = list.find(row => takesInvoice(row) && row.invoiceFlag === invoiceFlags.wanted)!
  const { customer } = paymentOrders.get(id)!
  // The spread keeps the customer's other fields; only the type and the two numbers change.
  paymentOrders.update(id, { customer: { ...customer, orgType: 'INDIVIDUAL', taxNo: '', idNo: '' } })
  const page = await mountPage(index)
  const card = await vi.waitUntil(() =>
    page.findAllComponents(RecordCard).find(one => one.text().includes(orderNo)),
  )
  await card
    .findAll('button')
    .find(one => one.text() === '申请开票')!
    .trigger('click')
  const email = await vi.waitUntil(() => page.findAll('input[placeholder=请输入电子邮箱]')[0])
  await email.setValue('a@b.cn')
  await page.tap('确定')
  await page.shows('开票成功')
  // The newest invoice in the store must belong to this payment, which the message on the page
  // alone would not prove.
  expect(invoices.all().at(-1)!.items[0].paymentId).toBe(id)
})
