/*
 * Passes results between pages through one stored value, `left`, and records what the handlers of
 * `onResult` receive. A result is set either before a page is mounted, or while it is open and
 * followed by `switchApps`, which makes the page show again. The last test builds a stack of pages
 * by hand, for a result that arrives after its own page has gone.
 */
import { flushPromises } from '@vue/test-utils'
import { expect, test } from 'vitest'
import { defineComponent, reactive } from 'vue'
import { stored } from '@/device/storage'
import type { Load } from '@/runtime/loads'
import { createPage, stackPages, type StackPage } from '@/runtime/stack'
import { hasTyped } from '@/runtime/typing'
import { mountPage, switchApps } from '@/testing/page'
import { onResult, useLateResult } from './results'

const left = stored<string>('leftForTest', { until: 'restart' })

async function openPage(record?: Pick<Load, 'status'>) {
  const taken: string[] = []
  left.set('a place')
  await mountPage(defineComponent(() => (onResult(left, result => taken.push(result), record), () => null)))
  return taken
}

test('what another page has left is taken as the page opens', async () => {
  expect(await openPage()).toEqual(['a place'])
})

test('what another page hands back counts as typed, and what the page was opened with does not', async () => {
  // This value is there before the page is set up, so the handler takes it without noting anything
  // typed. That exception holds for one result only, and 'another' counts.
  left.set('a place')
  const { page } = await mountPage(defineComponent(() => (onResult(left, () => {}), () => null)))
  expect(hasTyped(page)).toBe(false)
  left.set('another')
  await switchApps()
  expect(hasTyped(page)).toBe(true)
})

test('after a restart it waits for the record that it belongs into, also when that fails to load at first', async () => {
  const record = reactive<Pick<Load, 'status'>>({ status: 'loading' })
  const taken = await openPage(record)
  for (const status of ['failed', 'loading', 'ready'] as const) {
    // Checked before each change, so the result is still untaken after 'failed' and after the
    // second 'loading'. Only the change to 'ready' lets the watcher take it.
    expect(taken).toEqual([])
    record.status = status
    await flushPromises()
  }
  expect(taken).toEqual(['a place'])
  left.set('another')
  await switchApps()
  expect(taken).toEqual(['a place', 'another'])
})

test('a result that comes back while its record loads for another choice waits for that', async () => {
  const record = reactive<Pick<Load, 'status'>>({ status: 'ready' })
  const taken = await openPage(record)
  // The first result was taken while the record was ready. From here on, showing the page leaves
  // the next one in storage until the status changes back.
  record.status = 'loading'
  await flushPromises()
  left.set('another')
  await switchApps()
  expect(taken).toEqual(['a place'])
  record.status = 'ready'
  await flushPromises()
  expect(taken).toEqual(['a place', 'another'])
})

test('what is saved only after its user has gone back reaches the page below, and no other', async () => {
  const taken: string[] = []
  const view = (name: string) => defineComponent(() => (onResult(left, () => taken.push(name)), () => null))
  async function open(view: object) {
    const page = createPage(stackPages.length, { meta: { view } } as unknown as StackPage['route'])
    stackPages.push(page)
    await flushPromises()
  }
  let leave!: () => unknown
  const saves = defineComponent(() => {
    const leaveLate = useLateResult()
    leave = () => leaveLate(left, 'a contact')
    return () => null
  })
  await mountPage(view('list'))
  await open(view('visit'))
  await open(saves)
  // The saving page goes and another takes its place on top of 'visit'. `leaveLate` looked up the
  // page below during setup, so it still means 'visit', whatever lies on the stack now.
  stackPages.splice(2)
  await open(view('another'))
  leave()
  // No flush is needed, as the handler runs within `leave()` and empties the storage at once.
  expect([taken, left.get()]).toEqual([['visit'], undefined])
  // Now 'visit' is gone too, and its handler with it, so the late result is dropped instead of
  // being stored for the next page.
  stackPages.splice(1)
  await open(view('another'))
  leave()
  expect([taken, left.get()]).toEqual([['visit'], undefined])
})
