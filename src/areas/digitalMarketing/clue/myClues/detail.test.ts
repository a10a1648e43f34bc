import { expect, test, vi } from 'vitest'
import { getMyClueDetail, stages } from '@/api/digitalMarketing/leads'
import { hotlineChannel } from '@/api/digitalMarketing/options'
import { hotlineStatuses } from '@/api/dmcrm'
import QuantityStepper from '@/kit/form/QuantityStepper.vue'
import { mountPage } from '@/testing/page'
import { cast } from '@server/core/cast'
import { leads } from '@server/digitalMarketing/records'
import { signInAs } from '@server/testing'
import Detail from './detail.vue'

test('what is being edited outlives the closing of the hotline order', async () => {
  const { id: ownerId } = await signInAs(cast.salesperson)
  const own = leads.all(one => one.ownerId === ownerId && one.channel === hotlineChannel)
  const details = await Promise.all(own.map(one => getMyClueDetail({ id: String(one.id) })))
  const { id } = details.find(
    one => one.followStatus < stages.won && one.crm400Status !== hotlineStatuses.closed && !one.overdueFlag,
  )!
  const page = await mountPage(Detail, { id: String(id), ismanager: 'false', isfour: 'true' })
  await vi.waitFor(() => expect(page.text()).toContain('关闭工单'))
  await page.tap('编辑')
  const quantity = () => page.findComponent(QuantityStepper)
  quantity().vm.$emit('update:modelValue', 17)
  await page.tap('关闭工单')
  await page.get('textarea').setValue('已联系')
  await page.tap('确认')
  await vi.waitFor(async () =>
    expect((await getMyClueDetail({ id })).crm400Status).toBe(hotlineStatuses.closed),
  )
  await vi.waitFor(() => expect(page.text()).not.toContain('关闭工单'))
  expect(quantity().props('modelValue')).toBe(17)
})
