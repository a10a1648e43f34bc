import { expect, test } from 'vitest'
import { demoCustomerId } from '@/api/earlierCustomers'
import { endApp, mountPage } from '@/testing/page'
import { internationalCast } from '@server/gcustomer/cast'
import { signInAs } from '@server/testing'
import create from './create.vue'
import detail from './detail.vue'
import newDetail from './newDetail.vue'

test.each([
  ['a new customer', create, ''],
  ["the oldest page's customer", detail, '编辑'],
  ['a customer in the sales stages', newDetail, ''],
])('what was typed about %s is there again after the phone has ended the app', async (_, view, button) => {
  await signInAs(internationalCast.representative)
  async function openRemark() {
    const page = await mountPage(view, { id: String(demoCustomerId) })
    const tab = () => page.findAll('[role=tab]').find(one => one.text() === '备注')
    await expect.poll(tab).toBeTruthy()
    if (button) await page.tap(button)
    await tab()!.trigger('click')
    return page.get('textarea')
  }
  const remark = await openRemark()
  await remark.setValue('春节后再联系')
  await endApp()
  expect((await openRemark()).element.value).toBe('春节后再联系')
})
