import { expect, test } from 'vitest'
import { h } from 'vue'
import { mountPage } from '@/testing/page'
import SingleSelect from './SingleSelect.vue'

test('a look at the list is no choice, so it takes nothing away that depends on one', async () => {
  const list = [
    { dicCode: 'CUSTOMER_VISIT', dicValue: '客户拜访' },
    { dicCode: 'TRAINING', dicValue: '培训' },
  ]
  const page = await mountPage({
    render: () => h(SingleSelect, { title: '类型', list, defaultValues: 'TRAINING' }),
  })
  const select = page.findComponent(SingleSelect)
  const sheet = page.findComponent({ name: 'OptionSheet' })
  for (const chosen of [list[1], list[0], undefined]) sheet.vm.$emit('confirm', chosen ? [chosen] : [])
  expect(select.emitted('submit')).toEqual([[list[0]], [undefined]])
})
