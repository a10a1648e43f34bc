import { expect, it, onTestFinished, vi } from 'vitest'
import { h } from 'vue'
import { mountPage } from '@/testing/page'
import { cast } from '@server/core/cast'
import { signInAs } from '@server/testing'
import Recorder from './Recorder.vue'

it('goes on recording after a double tap on its start', async () => {
  vi.stubGlobal('navigator', { mediaDevices: { getUserMedia: () => new Promise(() => {}) } })
  onTestFinished(() => void vi.unstubAllGlobals())
  await signInAs(cast.engineer)
  const page = await mountPage({ render: () => h(Recorder, { workOrderId: 1 }) })
  const button = page.get('.recorder button')
  for (const _ of [1, 2]) await button.trigger('click')
  expect(button.text()).toBe('点击暂停')
})
