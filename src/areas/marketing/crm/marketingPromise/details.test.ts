import { expect, test, vi } from 'vitest'
import { commitmentCashIn, commitmentMyQuery } from '@/api/marketing/marketingPromise'
import { mountPage, switchApps } from '@/testing/page'
import { cast } from '@server/core/cast'
import { promises } from '@server/marketing/contracts/promises'
import { decideApproval, signInAs } from '@server/testing'
import Details from './details.vue'

/** The form for a promise of which one truck waits for its approval. */
async function openForm() {
  await signInAs(cast.salesperson)
  const { list } = await commitmentMyQuery({ keyWord: '', pageNum: 1, pageSize: 50 })
  const { id } = list.find(one => one.commitmentStatusText === '未兑现')!
  await commitmentCashIn({
    id,
    cashInType: '1',
    cashNum: 1,
    cashDate: '2026-03-02',
    remark: '',
    fileList: [],
  })
  const page = await mountPage(Details, { id: String(id) })
  await vi.waitFor(() => expect(page.text()).toContain('审批中'))
  await page.tap('兑现')
  const { productCount = 0 } = promises.get(id)!
  await vi.waitFor(() => expect(page.text()).toContain(`可兑现数量：${productCount - 1}辆`))
  return { page, productCount }
}

test('a fulfilment that waits is none that can be asked for, and once it was approved, the page says so', async () => {
  const { page } = await openForm()
  await page.tap('关闭')
  decideApproval('营销承诺兑现')
  await switchApps()
  await vi.waitFor(() => expect(page.text()).not.toContain('审批中'))
})

test('a truck whose fulfilment is refused meanwhile can be asked for in the open form', async () => {
  const { page, productCount } = await openForm()
  decideApproval('营销承诺兑现', 'reject')
  await switchApps()
  await vi.waitFor(() => expect(page.text()).toContain(`可兑现数量：${productCount}辆`))
})
