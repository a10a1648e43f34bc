/*
 * Tests the wallet, its monthly bill and the detail of a trade with the figures of the test
 * server. A test mounts one of the three pages and compares its texts with what the API returns
 * for the same month and account. Where it matters which requests are made, intercept writes them
 * down and lets them pass. Amounts are compared as formatted text, so a different rounding or
 * separator would show.
 */
import { flushPromises } from '@vue/test-utils'
import { beforeEach, expect, test } from 'vitest'
import { mothTrades, walletAccount } from '@/api/office/myWallet'
import { formatMoney, sumOf } from '@/utils/money'
import { cast } from '@server/core/cast'
import { today } from '@server/core/clock'
import { moveCredit } from '@server/office/wallet'
import { intercept, signInAs } from '@server/testing'
import { mountPage, switchApps, testRouter } from '@/testing/page'
import Bill from './bill.vue'
import BillDetail from './billDetail.vue'
import Wallet from './index.vue'

// Sign-in comes before the pages and before the direct API calls, which ask for the same person's
// wallet.
beforeEach(() => signInAs(cast.serviceAdvisor))

test('the wallet lists the accounts that there are, also empty and unopened ones', async () => {
  const wallet = await mountPage(Wallet)
  expect(wallet.text()).toContain('管理员：林晓航（13800138000）')
  expect(wallet.texts('.van-cell')).toEqual([
    '账单',
    '岚川银行(可用余额：￥268,430.5元)',
    '银联账户未开通',
    '授信账户(可用余额：￥341,500元)',
    '虚拟账户(可用余额：￥0元)',
  ])
  // Index 3 is the credit account, as the bill's own cell comes first; its type goes along in the
  // address.
  await wallet.findAll('.van-cell')[3].trigger('click')
  await flushPromises()
  expect(testRouter.currentRoute.value.fullPath).toBe('/office/myWallet/bill?type=CREDIT')
})

test('a payment while the wallet lies in the background shows in its balance', async () => {
  const wallet = await mountPage(Wallet)
  const { data } = await walletAccount()
  // Changes only the answer that was fetched here; it reaches the page through the handler below,
  // as a payment made elsewhere would.
  data!.creditAccount!.canUseBalance = 17
  intercept(url => (url.includes('wallet-accounts') ? Response.json({ data }) : undefined))
  await switchApps()
  await wallet.shows('授信账户(可用余额：￥17元)')
  // The rest of the wallet must outlast the renewed balance.
  expect(wallet.text()).toContain('管理员：林晓航')
})

// An empty answer counts as four unopened accounts without a complaint; a failure shows no
// accounts at all, since nothing is known about them, and gives a toast.
test.each([
  ['no answer to speak of', 200, '未开通未开通未开通未开通', ''],
  ['a failure', 500, '', '获取钱包信息时发生了错误'],
])('the wallet after %s', async (_, status, tags, message) => {
  const asked: string[] = []
  intercept(url => {
    asked.push(url)
    if (url.includes('wallet-accounts')) return Response.json({}, { status })
  })
  const wallet = await mountPage(Wallet)
  expect(wallet.findAll('.tag').reduce((text, tag) => text + tag.text(), '')).toBe(tags)
  expect(wallet.texts('.feedback-toast')).toEqual(message ? [message] : [])
  // The request with businessLicenseNo follows only when the accounts were answered.
  expect(asked.some(url => url.includes('businessLicenseNo'))).toBe(status === 200)
})

/**
 * Works out the totals from the rows as the page should show them. With amounts of -500 and 200, a
 * sign of -1 counts 500 and 0 as spent, and a sign of 1 counts 0 and 200 as received.
 */
function totalsOf(list: { payAmount: number }[]) {
  const total = (sign: 1 | -1) => formatMoney(sumOf(list, one => Math.max(0, sign * one.payAmount)))
  return `支出 ¥ ${total(-1)}元收入 ¥ ${total(1)}元`
}

test("a bill's month changes its rows and totals, a tab only the rows", async () => {
  const asked = new Set<string>()
  // Shortens an address to its kind, month and bizType, as in 'trades 2026-05 PC_REFUND'. Without
  // a bizType the text ends in a space, which the expectations below contain too.
  intercept(url => void asked.add(url.replace(/.*moth-(\w+)\?.*month=(.{7}).*bizType=(\w*).*/, '$1 $2 $3')))
  const bill = await mountPage(Bill)
  const tap = async (name: string) => {
    await bill
      .findAll('button, [role=option]')
      .find(one => one.text() === name)!
      .trigger('click')
    await flushPromises()
  }
  const month = bill.get('.month button').text()
  expect([...asked].toSorted()).toEqual([`statistics ${month} `, `trades ${month} `])

  // Emptied before each step, so that only the requests of that step are compared.
  asked.clear()
  await tap(month)
  const offered = bill.texts('[role=option]')
  expect([offered.length, offered[0]]).toEqual([12, month])
  await tap(offered[1])
  expect([...asked].toSorted()).toEqual([`statistics ${offered[1]} `, `trades ${offered[1]} `])
  // Asks for up to 100 trades, because totals of a first page of ten would be too low in a fuller
  // month.
  const { list } = await mothTrades({ month: offered[1], pageNum: 1, pageSize: 100 })
  expect(bill.get('.month p').text()).toBe(totalsOf(list))

  asked.clear()
  await tap('退款')
  // The statistics must not be asked again, as the totals are for the month and not for the tab.
  expect([...asked]).toEqual([`trades ${offered[1]} PC_REFUND`])
  expect(new Set(bill.findAll('.trade p').map(row => row.text().slice(0, 2)))).toEqual(new Set(['退款']))
})

test('a trade reads alike in its list and inside', async () => {
  const { list } = await mothTrades({ month: today().slice(0, 7), pageNum: 1, pageSize: 10 })
  const bill = await mountPage(Bill)
  const shown = bill.texts('.trade strong')
  // Makes sure that at least one amount reaches the thousands; otherwise a missing separator on
  // either page would go unnoticed.
  expect(shown.join()).toMatch(/\d,\d{3}/)
  // Relies on the page listing the trades in the order of the API, so that a position means the
  // same trade in both.
  for (const [place, { busiSn }] of list.entries())
    expect((await mountPage(BillDetail, { busiSn })).get('h2').text()).toBe(shown[place])
})

test('the credit account shows its line instead of the tabs', async () => {
  const bill = await mountPage(Bill, { type: 'CREDIT' })
  expect(bill.find('[role=tab]').exists()).toBe(false)
  // The three figures belong together: 500,000 less 158,500 used leaves 341,500.
  expect(bill.texts('dl div')).toEqual(['总授信额度500,000元', '已用授信158,500元', '可用授信341,500元'])
  const month = bill.get('.month button').text()
  const { list } = await mothTrades({ month, accountType: 'CREDIT', pageNum: 1, pageSize: 100 })
  expect(bill.get('.month p').text()).toBe(totalsOf(list))

  // Spends 500 on the server, so only a renewed request can bring the line down to 341,000.
  moveCredit(cast.serviceAdvisor.orgId, -500, '授信支付')
  // Raises the event that pulling the list down would raise.
  bill.getComponent({ name: 'van-pull-refresh' }).vm.$emit('refresh')
  await expect.poll(() => bill.get('dl').text()).toContain('可用授信341,000元')
})
