import { flushPromises } from '@vue/test-utils'
import { expect, it, onTestFinished, vi } from 'vitest'
import { h } from 'vue'
import { getRecorderList } from '@/api/serviceStation/serviceOrder'
import { shownToast } from '@/runtime/feedback'
import { chooseInBrowser, photo } from '@/testing/files'
import { mountPage } from '@/testing/page'
import { cast } from '@server/core/cast'
import { demoOrderId } from '@server/serviceStation/serviceOrder/cast'
import { intercept, signInAs } from '@server/testing'
import Recorder from './Recorder.vue'

async function mountRecorder(getUserMedia: () => Promise<unknown>) {
  vi.stubGlobal('navigator', { mediaDevices: { getUserMedia } })
  onTestFinished(() => void vi.unstubAllGlobals())
  await signInAs(cast.engineer)
  const page = await mountPage({ render: () => h(Recorder, { workOrderId: 1 }) })
  return page.get('.recorder button')
}

it('goes on recording after a double tap on its start', async () => {
  const button = await mountRecorder(() => new Promise(() => {}))
  for (const _ of [1, 2]) await button.trigger('click')
  expect(button.text()).toBe('点击暂停')
})

it('tells who has refused the microphone where to allow it', async () => {
  const button = await mountRecorder(() => Promise.reject(new DOMException('', 'NotAllowedError')))
  await button.trigger('click')
  await expect.poll(() => shownToast.value?.message).toBe('未获得麦克风权限，请到系统设置中开启')
  expect(button.text()).toBe('点击开始录音')
})

it('counts on no longer than the phone records, as when a headset has gone', async () => {
  const button = await mountRecorder(async () => ({ getTracks: () => [] }))
  const recorders: EventTarget[] = []
  class PhoneRecorder extends EventTarget {
    static isTypeSupported = () => true
    state = 'inactive'
    start() {
      recorders.push(this)
    }
  }
  vi.stubGlobal('MediaRecorder', PhoneRecorder)
  await button.trigger('click')
  await vi.waitUntil(() => recorders.length)
  recorders[0].dispatchEvent(new Event('stop'))
  await expect.poll(() => shownToast.value?.message).toBe('录音时长不足30秒，请重新录音')
  expect(button.text()).toBe('点击开始录音')
})

it('shows a photo once that was there before the list of them came', async () => {
  await signInAs(cast.engineer)
  let answer!: () => void
  const held = new Promise<void>(resolve => (answer = resolve))
  const takePhoto = async () => {
    const page = await mountPage({
      render: () => h(Recorder, { workOrderId: demoOrderId('rescueRepairs') }),
    })
    await page.get('[aria-label=添加照片]').trigger('click')
    await flushPromises()
    await chooseInBrowser(photo())
    const photos = () => page.findAll('[aria-label^=照片]').length
    await expect.poll(photos).toBe(1)
    return photos
  }
  await takePhoto()
  intercept(url => (url.includes(getRecorderList.path) ? held : undefined))
  const photos = await takePhoto()
  answer()
  await expect.poll(photos).toBe(2)
})
