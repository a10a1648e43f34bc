import { expect, test, vi } from 'vitest'
import { commitmentCashIn, commitmentMyQuery } from '@/api/marketing/marketingPromise'
import { mountPage, switchApps } from '@/testing/page'
import { cast } from '@server/core/cast'
import { decideApproval, signInAs } from '@server/testing'
import Details from './details.vue'

test('back on its page, the user sees that a fulfilment was approved meanwhile', async () => {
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
  decideApproval('营销承诺兑现')
  await switchApps()
  await vi.waitFor(() => expect(page.text()).not.toContain('审批中'))
})
