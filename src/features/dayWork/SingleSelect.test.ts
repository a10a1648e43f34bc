/*
 * Mounts the select with a preset choice and records what it submits, first while a choice is
 * required and then while it is optional.
 */
import { flushPromises } from '@vue/test-utils'
import { expect, test } from 'vitest'
import { h, ref } from 'vue'
import { mountPage } from '@/testing/page'
import SingleSelect from './SingleSelect.vue'

test('a look at the list is no choice, and only an optional one can be taken away', async () => {
  const list = [
    { dicCode: 'CUSTOMER_VISIT', dicValue: '客户拜访' },
    { dicCode: 'TRAINING', dicValue: '培训' },
  ]
  const required = ref(true)
  const heard: unknown[] = []
  const page = await mountPage(() =>
    h(SingleSelect, {
      title: '类型',
      list,
      defaultValues: 'TRAINING',
      required: required.value,
      onSubmit: (one: unknown) => heard.push(one),
    }),
  )
  // The second entry, TRAINING, is chosen already, so tapping it submits nothing. Only the tap on
  // the first entry is heard.
  for (const nth of [1, 0]) {
    await page.get('.row').trigger('click')
    await page.findAll('[role=option]')[nth].trigger('click')
  }
  expect(heard).toEqual([list[0]])

  expect(page.find('[aria-label=清除]').exists()).toBe(false)
  required.value = false
  // The button for clearing appears only once the changed prop has been rendered.
  await flushPromises()
  await page.get('[aria-label=清除]').trigger('click')
  expect(heard).toEqual([list[0], undefined])
})
