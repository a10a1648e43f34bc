/*
 * Tests the two approval pages around a decision that goes wrong halfway: the answer is lost, the
 * case can't be loaded again, or a colleague was quicker. Each case is opened as the province
 * manager, with the query from the link in the to-do list.
 */
import { expect, it, vi } from 'vitest'
import { getFleetServiceApply } from '@/api/marketing/electrification'
import { myTodoList } from '@/api/office/myTodo'
import { shownModals } from '@/runtime/feedback'
import { pressBack } from '@/runtime/stack'
import { isSending } from '@/runtime/submissions'
import { mountPage } from '@/testing/page'
import { cast } from '@server/core/cast'
import { applications } from '@server/marketing/fleets/cases'
import { breakDown, loseAnswer, signInAs } from '@server/testing'
import Application from './index.vue'
import Maintenance from './maintain.vue'

async function openCase(view: typeof Maintenance | typeof Application, kind: string) {
  await signInAs(cast.provinceManager)
  const { list } = await myTodoList({ queryType: 'MY_PENDING', condition: 'CD', pageNum: 1, pageSize: 100 })
  const link = list.find(one => one.bizTypeDesc === kind)!.appUrl!
  return mountPage(view, Object.fromEntries(new URLSearchParams(link.split('?')[1])))
}

it('takes the same decision again after a lost answer', async () => {
  const page = await openCase(Maintenance, '车队保养审批')
  loseAnswer(/maintainRecord\/audit/)
  await vi.waitFor(() => page.tap('通过'))
  await page.shows('网络超时')
  await page.tap('通过')
  await page.shows('提交成功')
})

it('lets go of a reason that has gone out, though the case fails to load again', async () => {
  const page = await openCase(Application, '车队服务申请')
  await (await vi.waitFor(() => page.get('textarea'))).setValue('请补充材料')
  // Comes only after the text field has appeared, so that it hits the reload after the decision
  // and not the first load.
  breakDown(new RegExp(getFleetServiceApply.path))
  await page.tap('拒绝')
  await page.shows('提交成功')
  await expect.poll(() => isSending(page.page)).toBe(false)
  pressBack()
  // A reason that still counted as unsent would bring up a question on the way back.
  expect(shownModals).toHaveLength(0)
})

it('leaves the reason to be read when a colleague has decided meanwhile', async () => {
  const page = await openCase(Application, '车队服务申请')
  await (await vi.waitFor(() => page.get('textarea'))).setValue('请补充材料')
  // The case is closed on the server while the page still shows it as open.
  for (const { id } of applications.all())
    applications.update(id, { status: 'AGREED', auditAdvice: '资料齐全' })
  await page.tap('拒绝')
  await page.shows('未提交的意见请补充材料')
  expect(page.text()).toContain('意见资料齐全')
})
