/*
 * Checks that a lead can be reported again from the same filled form when the answer to the first
 * manualImport call is lost: the first submission ends in the failure message, the second in
 * success.
 */
import { it } from 'vitest'
import { mountPage, type Page } from '@/testing/page'
import { cast } from '@server/core/cast'
import { loseAnswer, signInAs } from '@server/testing'
import add from './add.vue'

async function report(page: Page, name: string, phone: string) {
  await page.get('[placeholder*=姓名]').setValue(name)
  await page.get('[placeholder=请输入联系方式]').setValue(phone)
  // The region is confirmed by an event on the wheel, so no sheet has to be opened or scrolled.
  page.getComponent({ name: 'WheelSheet' }).vm.$emit('confirm', [{ code: '330000', name: '浙江省' }])
  await page.tap('确认提交')
}

it('takes a lead again whose first report got no answer', async () => {
  await signInAs(cast.salesperson)
  loseAnswer(/manualImport/)
  const page = await mountPage(add)
  await report(page, '高志远', '13911110001')
  await page.shows('线索提报失败')
  await page.tap('确认提交')
  await page.shows('线索提报成功')
})
