import { expect, it, onTestFinished } from 'vitest'
import { shownToast } from '@/runtime/feedback'
import { chooseInBrowser, photo } from '@/testing/files'
import { chooseFiles } from './files'

it('says that more were chosen than fit', async () => {
  const chosen = chooseFiles({ limit: 2 })
  await chooseInBrowser(photo('a'), photo('b'), photo('c'))
  expect((await chosen).map(({ name }) => name)).toEqual(['a', 'b'])
  expect(shownToast.value?.message).toBe('一次最多选择2个文件')
})

it('takes a touch of the page for a cancel where the phone tells of none', async () => {
  const { fromAsync } = Array as { fromAsync?: unknown }
  Reflect.deleteProperty(Array, 'fromAsync')
  onTestFinished(() => void (fromAsync && Object.assign(Array, { fromAsync })))
  const chosen = chooseFiles({})
  document.body.dispatchEvent(new Event('pointerdown', { bubbles: true }))
  expect(await chosen).toEqual([])
  expect(document.querySelector('[type=file]')).toBeNull()
})
