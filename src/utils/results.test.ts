import { flushPromises } from '@vue/test-utils'
import { expect, test } from 'vitest'
import { defineComponent, h, reactive } from 'vue'
import { stored } from '@/device/storage'
import { announceLoad, type Load } from '@/runtime/loads'
import { mountPage, switchApps } from '@/testing/page'
import { onResult } from './results'

test('after a restart, what another page leaves waits for the record that it belongs into', async () => {
  const left = stored<string>('leftForTest', { until: 'restart' })
  left.set('a place')
  const record = reactive<Load>({ status: 'loading', retry() {} })
  const taken: string[] = []
  await mountPage(
    defineComponent(() => {
      announceLoad(record)
      onResult(left, result => taken.push(result))
      return () => h('div')
    }),
  )
  await switchApps()
  expect(taken).toEqual([])
  record.status = 'ready'
  await flushPromises()
  expect(taken).toEqual(['a place'])
  left.set('another')
  await switchApps()
  expect(taken).toEqual(['a place', 'another'])
})
