/*
 * Checks that a form about a lead gives up once the lead has ended for its user during the typing.
 * forms holds for each form its view, the way to make its choice and the buttons that submit it;
 * ends holds for each ending the change on the server and the message expected. The test fills the
 * form, lets the lead end and submits, and then expects the text to be still readable and no
 * question on going back.
 */
import { expect, test } from 'vitest'
import { clueStatuses, regionalLeadPoolAssign } from '@/api/marketing/regionalLeadPool'
import DateRow from '@/kit/form/DateRow.vue'
import { pressBack } from '@/runtime/stack'
import { mountPage, type Page } from '@/testing/page'
import { cast } from '@server/core/cast'
import type { Stored } from '@server/core/database'
import { regionalLeads, type SalesLead } from '@server/marketing/leads/leads'
import { person, signInAs } from '@server/testing'
import Close from './close.vue'
import CreateVisit from './createVisit.vue'
import Transfer from './transfer.vue'

async function chooseReason(page: Page) {
  await page.row('关闭原因').trigger('click')
  await page.shows('无购车意向')
  await page.get('.van-collapse-item__title').trigger('click')
  await page.get('[aria-pressed]').trigger('click')
}
async function chooseRegion(page: Page) {
  const wheel = page.getComponent({ name: 'PickSheet' })
  for (const row of ['更新省', '更新市']) {
    await page.row(row).trigger('click')
    // The items must be there before confirm is emitted, because the first of them is what gets
    // chosen.
    await expect.poll(() => wheel.props('items')).toBeTruthy()
    wheel.vm.$emit('confirm', wheel.props('items')[0])
  }
}
const chooseDay = (page: Page) => page.getComponent(DateRow).setValue('2030-02-02 10:00')

/**
 * The texts are tapped in this order, and the first names the button that must be gone afterwards;
 * closing takes a second tap to confirm.
 */
const forms = {
  closing: [Close, chooseReason, ['确定', '确认']],
  'handing on': [Transfer, chooseRegion, ['分配']],
  'a visit to': [CreateVisit, chooseDay, ['保存']],
} as const

const { memberId: assignAccountId } = cast.thirdSalesperson
/**
 * The first ending goes through the API as a manager, the second changes the record directly. Both
 * are given the stored lead and take from it just the field they need.
 */
const ends = {
  'a manager has given that to somebody else': [
    ({ number }: SalesLead) =>
      person(cast.provinceManager)(regionalLeadPoolAssign, { clueIds: [number], assignAccountId }),
    '线索不存在，或已转给他人',
  ],
  'that has become a customer on another phone': [
    ({ id }: Stored<SalesLead>) => regionalLeads.update(id, { status: clueStatuses.converted }),
    '线索已转为客户',
  ],
} as const

// The texts are keys into forms and ends, and as const keeps them literal, so a misspelt one is a
// type error.
test.each([
  ['closing', 'a manager has given that to somebody else'],
  ['closing', 'that has become a customer on another phone'],
  ['handing on', 'a manager has given that to somebody else'],
  ['handing on', 'that has become a customer on another phone'],
  ['a visit to', 'a manager has given that to somebody else'],
] as const)('what was typed about %s a lead is left without a question once %s', async (form, end) => {
  const [view, choose, taps] = forms[form]
  const [happens, told] = ends[end]
  await signInAs(cast.salesperson)
  const { memberId } = cast.salesperson
  const lead = regionalLeads.find(one => one.memberId === memberId && one.status === clueStatuses.followed)!
  const { number: clueNum, name: clueName, phone: cluePhone } = lead
  // One query serves all three views; transferType is there for Transfer.
  const page = await mountPage(view, { clueNum, clueName, cluePhone, transferType: '2' })
  await choose(page)
  await page.get('textarea').setValue('客户在外地')
  // Has to come between the typing and the taps: the form was opened with a lead that was still
  // the user's, and learns of the end from the refused submission.
  await happens(lead)
  for (const text of taps) await page.tap(text)
  await page.shows(told)
  await page.shows('已提交或已结束，不能再修改')
  expect(page.texts('button')).not.toContain(taps[0])
  expect(page.get('textarea').element.value).toBe('客户在外地')
  expect(pressBack()).toBe(false)
})
