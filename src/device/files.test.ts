import { expect, it, onTestFinished } from 'vitest'
import { chooseFiles } from './files'

it('takes a touch of the page for a cancel where the phone tells of none', async () => {
  const { fromAsync } = Array as { fromAsync?: unknown }
  Reflect.deleteProperty(Array, 'fromAsync')
  onTestFinished(() => void (fromAsync && Object.assign(Array, { fromAsync })))
  const chosen = chooseFiles({})
  document.body.dispatchEvent(new Event('pointerdown', { bubbles: true }))
  expect(await chosen).toEqual([])
  expect(document.querySelector('input')).toBeNull()
})
