import { flushPromises } from '@vue/test-utils'
import { expect, test, vi } from 'vitest'
import { defineComponent, h } from 'vue'
import BottomSheet from '@/kit/sheets/BottomSheet.vue'
import { mountPage } from '@/testing/page'
import { textEntries } from '@/utils/dictionary'
import DictRow from './DictRow.vue'

test('of many rows only the one that is tapped builds its choices', async () => {
  const row = () => h(DictRow, { entries: textEntries(['牵引车', '自卸车']) })
  const page = await mountPage(defineComponent(() => () => Array.from({ length: 3 }, row)))
  expect(page.findAllComponents(BottomSheet)).toHaveLength(0)
  await page.findAll('.row')[1].trigger('click')
  await flushPromises()
  expect(page.findAllComponents(BottomSheet)).toHaveLength(1)
  expect(page.get('[role=dialog]').isVisible()).toBe(true)
})

test('a look at the entries is no choice, so it takes nothing away that depends on one', async () => {
  const onChoose = vi.fn()
  const entries = textEntries(['牵引车', '自卸车'])
  const page = await mountPage({ render: () => h(DictRow, { modelValue: '自卸车', entries, onChoose }) })
  await page.get('.row').trigger('click')
  const sheet = page.getComponent({ name: 'PickSheet' })
  sheet.vm.$emit('confirm', entries[1])
  expect(onChoose).not.toHaveBeenCalled()
  sheet.vm.$emit('confirm', entries[0])
  expect(onChoose).toHaveBeenCalledWith(entries[0])
})
