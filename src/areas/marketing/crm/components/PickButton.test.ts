/*
 * Taps options by their place in the opened list and records the ids that `onPick` reports. The
 * label stays fixed per round, since nothing here feeds a pick back into it.
 */
import { flushPromises } from '@vue/test-utils'
import { expect, test } from 'vitest'
import { h } from 'vue'
import { mountPage } from '@/testing/page'
import PickButton from './PickButton.vue'

test('only another choice counts, and one who bears the same name is another', async () => {
  const picked: number[] = []
  const people = ['王芳', '李强', '李强'].map((name, id) => ({ id, name }))
  // 王芳 is unique, so tapping her again reports nothing. 李强 fits ids 1 and 2, so both taps count.
  for (const [label, taps] of Object.entries({ 王芳: [0, 1], 李强: [1, 2], 请选择人员: [0] })) {
    const page = await mountPage(() =>
      h(PickButton<(typeof people)[0]>, { label, items: people, onPick: ({ id }) => picked.push(id) }),
    )
    for (const nth of taps) {
      await page.get('.drop-button').trigger('click')
      await page.findAll('[role=option]')[nth].trigger('click')
      await flushPromises()
    }
    // Ends a round, so the expected list shows which label each pick belongs to.
    picked.push(-1)
  }
  expect(picked).toEqual([1, -1, 1, 2, -1, 0, -1])
})
