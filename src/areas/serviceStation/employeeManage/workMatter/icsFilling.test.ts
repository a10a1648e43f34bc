import { expect, test, vi } from 'vitest'
import { addCustomerSound } from '@/api/serviceStation/employeeManage'
import { shownModals } from '@/runtime/feedback'
import { mountPage } from '@/testing/page'
import { cast } from '@server/core/cast'
import { matters } from '@server/serviceStation/employeeManage/records'
import { signInAs } from '@server/testing'
import IcsFilling from './icsFilling.vue'

test('a voice that was entered on another phone leaves the words to be read, and no button that is always refused', async () => {
  const { memberId } = cast.engineer
  await signInAs(cast.engineer)
  const { id } = matters.find(
    one => one.memberId === memberId && one.typeName === 'CUSTOMER_VISIT' && !one.workId,
  )!
  const page = await mountPage(IcsFilling, { id: String(id) })
  await page.get('textarea').setValue('客户建议增加卧铺加热')
  const other = {
    soundType: '',
    productType: '',
    needHelp: 0,
    visitContent: '有异响',
    soundAttachmentUrls: [],
  }
  await addCustomerSound({ ...other, id, customerSound: 1 })
  await page.tap('保存')
  await vi.waitFor(() => shownModals[0].answer(true)) // sends the text, although it is short
  await page.shows('该拜访已录入客户声音')
  await page.shows('不能再修改')
  expect(page.get('textarea').element.value).toBe('客户建议增加卧铺加热')
})
