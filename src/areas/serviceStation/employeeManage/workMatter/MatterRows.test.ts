import { expect, test } from 'vitest'
import { h, reactive } from 'vue'
import { blankMatter } from '@/api/serviceStation/employeeManage'
import { mountPage } from '@/testing/page'
import { cast } from '@server/core/cast'
import { signInAs } from '@server/testing'
import MatterRows from './MatterRows.vue'
import SummaryRows from './SummaryRows.vue'

test('a look at the types of the work orders leaves the chosen orders', async () => {
  await signInAs(cast.serviceAdvisor)
  const form = reactive({
    ...blankMatter(),
    typeName: 'ORDER_SERVICE',
    subTypeName: 'IN_REPAIR,OUT_REPAIR',
    extCode1: 'WO1',
  })
  const page = await mountPage({ render: () => h(MatterRows, { form, isSaved: false }) })
  const types = page.getComponent({ name: 'MultipleSelect' })
  types.vm.$emit('submit', { value: 'OUT_REPAIR,IN_REPAIR' })
  expect(form.extCode1).toBe('WO1')
  types.vm.$emit('submit', { value: 'OUT_REPAIR' })
  expect(form).toMatchObject({ subTypeName: 'OUT_REPAIR', extCode1: '' })
})

test('an optional summary that was chosen by mistake can be taken away', async () => {
  await signInAs(cast.serviceAdvisor)
  const form = reactive(blankMatter())
  const page = await mountPage({ render: () => h(SummaryRows, { form, required: false }) })
  const summary = page.getComponent({ name: 'SingleSelect' })
  summary.vm.$emit('submit', { dicCode: '1' })
  expect(form.workSummary).toBe('1')
  summary.vm.$emit('submit')
  expect(form.workSummary).toBe('')
})

test('what was entered for a type is back with it after a tap on another one', async () => {
  await signInAs(cast.serviceAdvisor)
  const visit = {
    typeName: 'CUSTOMER_VISIT',
    extCode1: '泰田物流',
    extCode2: '陈师傅',
    extCode4: '13800000001',
  }
  const form = reactive({ ...blankMatter(), ...visit, planStartTime: '2026-12-28 09:00:00' })
  const page = await mountPage({ render: () => h(MatterRows, { form, isSaved: false }) })
  const choose = (dicCode: string) =>
    page.getComponent({ name: 'SingleSelect' }).vm.$emit('submit', { dicCode, dicValue: '' })
  choose('INTERNAL_AFFAIRS')
  expect(form).toEqual({ ...blankMatter(), typeName: 'INTERNAL_AFFAIRS' })
  choose('CUSTOMER_VISIT')
  expect(form).toMatchObject({ ...visit, planStartTime: '2026-12-28 09:00:00' })
})
