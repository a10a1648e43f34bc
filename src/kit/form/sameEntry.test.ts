import { expect, onTestFinished, test } from 'vitest'
import { createPage, stackPages } from '@/runtime/stack'
import { mountPage } from '@/testing/page'
import { inputs } from './keptInput'
import { nameOfEntry } from './sameEntry'

const yesterday = Date.now() - 86_400_000

test.each([
  ['lay there before a restart', 2, {}, true],
  ['lay above it, on a page that is gone', 4, {}, true],
  ['lies above it', 3, {}, false],
  ['lies below it, though that page has not loaded again', 1, {}, false],
  ['lay anywhere before the app was started anew', 1, { time: yesterday }, true],
  ['was left there while it was being sent, in vain', 1, { wasLeft: true }, true],
])(
  'whether a new form goes on depends on where its input lay: what %s',
  async (_, position, more, goesOn) => {
    onTestFinished(inputs.remove)
    const { page } = await mountPage(() => null)
    const own = createPage(2, page.route)
    stackPages.push(own, createPage(3, page.route))
    inputs.set({ 'note/new': { loaded: {}, typed: { text: 'a' }, position, time: Date.now(), ...more } })
    expect(nameOfEntry(own, 'note/new') === 'note/new').toBe(goesOn)
  },
)

test('after a restart, it goes on with its own, though the page above was left before its form had loaded', async () => {
  onTestFinished(inputs.remove)
  const { page } = await mountPage(() => null)
  const inputAt = (position: number) => ({ loaded: {}, typed: { text: 'a' }, position, time: Date.now() })
  inputs.set({ 'note/new': inputAt(0), 'note/new@above': inputAt(1) })
  expect(nameOfEntry(page, 'note/new')).toBe('note/new')
})
