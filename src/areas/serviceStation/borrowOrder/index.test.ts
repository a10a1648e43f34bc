import { expect, onTestFinished, test, vi } from 'vitest'
import { borrowOrderDetail, saveOrEditBorrowOrder } from '@/api/serviceStation/borrowOrder'
import { mountPage, switchApps } from '@/testing/page'
import { cast } from '@server/core/cast'
import { demoBorrowId } from '@server/serviceStation/borrowOrder/cast'
import { signInAs } from '@server/testing'
import index from './index.vue'

test('a list that was opened before midnight shows the orders of the new day', async () => {
  vi.useFakeTimers({ now: new Date('2026-12-31 23:50'), toFake: ['Date'] })
  onTestFinished(() => void vi.useRealTimers())
  await signInAs(cast.serviceAdvisor)
  const page = await mountPage(index)
  vi.setSystemTime(new Date('2027-01-01 00:10'))
  const { data: draft } = await borrowOrderDetail({ id: demoBorrowId('draft') })
  const { data: id } = await saveOrEditBorrowOrder({ ...draft, id: '', materialItems: [] })
  const { data: made } = await borrowOrderDetail({ id })
  await switchApps()
  await expect.poll(() => page.text()).toContain(made.borrowNo)
})
