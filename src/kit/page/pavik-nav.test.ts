import { expect, it } from 'vitest'
import { h, ref } from 'vue'
import { mountPage } from '@/testing/page'
import PavikNav from './pavik-nav.vue'

it('begins to edit at a double tap, and goes on until the next', async () => {
  const edits = ref(false)
  const onRightTag = () => (edits.value = !edits.value)
  const page = await mountPage({
    render: () => h(PavikNav, { rightText: edits.value ? '保存' : '编辑', onRightTag }),
  })
  const tap = (detail: number) =>
    page
      .findAll('button')
      .at(-1)!
      .element.dispatchEvent(new MouseEvent('click', { detail, bubbles: true }))
  tap(1)
  tap(2)
  expect(edits.value).toBe(true)
  tap(1)
  expect(edits.value).toBe(false)
})
