import { flushPromises } from '@vue/test-utils'
import { expect, test } from 'vitest'
import { demoCustomerId } from '@/api/earlierCustomers'
import DateRow from '@/kit/form/DateRow.vue'
import { mountPage } from '@/testing/page'
import { cast } from '@server/core/cast'
import { signInAs } from '@server/testing'
import newDetail from './newDetail.vue'

test('a purchase time that is chosen without any truck stays, and asks for one', async () => {
  await signInAs(cast.salesperson)
  const page = await mountPage(newDetail, { id: String(demoCustomerId) })
  await flushPromises()
  await page
    .findAll('[role=tab]')
    .find(one => one.text() === '客户需求')!
    .trigger('click')
  const rows = () => page.findAll('[aria-label^=删除采购需求]')
  while (rows().length) await rows()[0].trigger('click')
  const time = () => page.findAllComponents(DateRow).find(one => one.text().includes('预计购车时间'))!
  await time().setValue('2030-05-01 00:00:00')
  expect(time().text()).toContain('2030-05-01')
  expect(rows()).toHaveLength(1)
})
