import { expect, test } from 'vitest'
import { returnTypes, saveOrEditReturnOrder } from '@/api/serviceStation/borrowOrder'
import { shownModals, shownToast } from '@/runtime/feedback'
import { mountPage } from '@/testing/page'
import { cast } from '@server/core/cast'
import { demoBorrowId } from '@server/serviceStation/borrowOrder/cast'
import { holdUp, signInAs } from '@server/testing'
import { loadBorrowing } from './returnForm'
import returnDetail from './returnDetail.vue'

test('what an order no longer allows is not offered between its submission and its next load', async () => {
  await signInAs(cast.serviceAdvisor)
  const borrowId = demoBorrowId('lent')
  const [{ materialNo }] = (await loadBorrowing(borrowId)).rows
  const type = String(returnTypes.givenBack)
  const materialItems = [{ materialNo, quantity: 1, busiAttachDTOList: [] }]
  const id = await saveOrEditReturnOrder({
    borrowId,
    type,
    remark: '',
    busiAttachDTOList: [],
    materialItems,
  })
  const page = await mountPage(returnDetail, { id: String(id) })
  await page.shows('废弃')
  const answer = holdUp(/return\/query\/detail/)
  await page.tap('提交')
  shownModals[0].answer(true)
  await expect.poll(() => shownToast.value?.message).toBe('提交成功')
  await page.tap('废弃')
  expect(shownModals).toEqual([])
  answer()
  await page.shows('撤回')
})
