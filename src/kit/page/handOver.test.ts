import { flushPromises } from '@vue/test-utils'
import { expect, test } from 'vitest'
import { defineComponent, reactive } from 'vue'
import type { Load } from '@/runtime/loads'
import { hasTyped } from '@/runtime/typing'
import { endApp, mountPage, switchApps } from '@/testing/page'
import { handOver, onResult, openedWith } from './handOver'

const left = handOver<string>('leftForTest')

async function openPage(record?: Pick<Load, 'status'>) {
  const taken: string[] = []
  left.set('a place')
  await mountPage(defineComponent(() => (onResult(left, result => taken.push(result), record), () => null)))
  return taken
}

test('a page still has what it was opened with after the phone has ended the app', async () => {
  const seen: unknown[] = []
  const page = defineComponent(() => (seen.push(openedWith(left)), () => null))
  left.set('a place')
  await mountPage(page)
  await endApp()
  await mountPage(page)
  expect(seen).toEqual(['a place', 'a place'])
})

test('what another page has left is taken as the page opens', async () => {
  expect(await openPage()).toEqual(['a place'])
})

test('what another page hands back counts as typed, and what the page was opened with does not', async () => {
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
  record.status = 'loading'
  await flushPromises()
  left.set('another')
  await switchApps()
  expect(taken).toEqual(['a place'])
  record.status = 'ready'
  await flushPromises()
  expect(taken).toEqual(['a place', 'another'])
})
