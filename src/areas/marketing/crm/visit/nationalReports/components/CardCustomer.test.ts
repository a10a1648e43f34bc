import { flushPromises } from '@vue/test-utils'
import { expect, test } from 'vitest'
import { h, shallowRef } from 'vue'
import { queryNationalReport, type NationalReport } from '@/api/marketing/nationalReports'
import { mountPage } from '@/testing/page'
import { salesCast } from '@server/marketing/cast'
import { signInAs } from '@server/testing'
import CardCustomer from './CardCustomer.vue'

test('the chosen province stays when the report loads again, and goes with its day', async () => {
  await signInAs(salesCast.administrator)
  const queryDate = '2026-12-16 10:00:00'
  const report = shallowRef<NationalReport | undefined>(await queryNationalReport({ queryDate }))
  const page = await mountPage(() => h(CardCustomer, { report: report.value, queryDate }))
  const button = () => page.getComponent({ name: 'PickButton' })
  button().vm.$emit('pick', { code: '330000', name: '浙江省' })
  report.value = { ...report.value! }
  await flushPromises()
  expect(button().text()).toBe('浙江省')
  report.value = undefined
  await flushPromises()
  expect(button().text()).toBe('全国')
})
