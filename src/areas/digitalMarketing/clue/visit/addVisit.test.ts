import { expect, test } from 'vitest'
import { saveRevisit } from '@/api/digitalMarketing/revisits'
import { shownToast } from '@/runtime/feedback'
import { pressBack } from '@/runtime/stack'
import { mountPage } from '@/testing/page'
import { cast } from '@server/core/cast'
import { isDone } from '@server/digitalMarketing/lead'
import { leads } from '@server/digitalMarketing/records'
import { allAnswered, intercept, person, signInAs } from '@server/testing'
import AddVisit from './addVisit.vue'

/** Fills in a revisit that is due. */
async function callBack() {
  const { id: ownerId } = await signInAs(cast.salesperson)
  const { id, revisits } = leads.find(
    one => one.ownerId === ownerId && one.revisits.some(two => !isDone(two)),
  )!
  const { visitType } = revisits.find(one => !isDone(one))!
  const page = await mountPage(AddVisit, { id: String(id), visitType: String(visitType) })
  await page.shows('回访电话是否接通')
  await page.choice('已接通').trigger('click')
  await page.choice('满意').trigger('click')
  await page.get('textarea').setValue('客户很满意')
  return { page, clueId: String(id), visitType }
}

test('whoever writes about a revisit that was finished meanwhile reads so, and is asked nothing as he goes back', async () => {
  const { page, ...revisit } = await callBack()
  const told = { phoneConnected: 1, evaluation: 1, remark: '车况良好', nextVisitTime: '2099-01-01' } as const
  await person(cast.salesperson)(saveRevisit, { ...revisit, ...told })
  await page.tap('确认提交')
  await page.shows('已提交或已结束，不能再修改')
  expect(shownToast.value?.message).toBe('该回访已完成')
  expect(pressBack()).toBe(false)
})

test('a refused revisit can be corrected where the server tells nothing of it', async () => {
  const { page } = await callBack()
  intercept(url =>
    /revisit/.test(url) ? Response.json({ code: 500, message: '参数错误' }, { status: 400 }) : undefined,
  )
  await page.tap('确认提交')
  await page.shows('参数错误')
  await allAnswered()
  expect(page.texts('button')).toContain('确认提交')
})
