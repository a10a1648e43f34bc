import 'fake-indexeddb/auto'
import { flushPromises, type VueWrapper } from '@vue/test-utils'
import { expect, it, onTestFinished, vi } from 'vitest'
import { h, ref } from 'vue'
import { communicationUpload, getRecorderList } from '@/api/serviceStation/serviceOrder'
import { keptDescriptions } from '@/device/keptFiles'
import { useUnsaved } from '@/kit/form/useUnsaved'
import { shownLoadings, shownModals, shownToast } from '@/runtime/feedback'
import { noteLineBack } from '@/runtime/lifecycle'
import { chooseInBrowser, photo } from '@/testing/files'
import { provideMicrophone } from '@/testing/microphone'
import { endApp, mountPage, switchApps } from '@/testing/page'
import { at, cast, orgs } from '@server/core/cast'
import { demoOrderId } from '@server/serviceStation/serviceOrder/cast'
import { allAnswered, holdUp, intercept, loseAnswer, signInAs } from '@server/testing'
import Recorder from './Recorder.vue'
import { sendAgain, sendRecording, sentShare, unsentOf } from './recordings'

const vibrate = vi.fn()
class SilentAudio {
  createOscillator = () => Object.assign(new EventTarget(), { connect() {}, start() {}, stop() {} })
}

async function mountRecorder(getUserMedia: () => Promise<unknown>) {
  vibrate.mockClear()
  provideMicrophone({ mediaDevices: { getUserMedia }, vibrate })
  vi.stubGlobal('AudioContext', SilentAudio)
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

it('is heard when its time is over, and goes on with one tap while the first part is on its way', async () => {
  const button = await mountRecorder(async () => ({ getTracks: () => [] }))
  intercept(url => (url.includes(communicationUpload.path) ? new Promise(() => {}) : undefined))
  vi.useFakeTimers({ toFake: ['setInterval', 'clearInterval', 'Date'], shouldAdvanceTime: true })
  await button.trigger('click')
  await flushPromises()
  vi.advanceTimersByTime(599_000)
  expect(vibrate).not.toHaveBeenCalled()
  vi.advanceTimersByTime(2000)
  expect(vibrate).toHaveBeenCalledOnce()
  await flushPromises()
  shownModals[0].answer(true)
  await expect.poll(() => button.text()).toBe('点击暂停')
  expect(shownLoadings).toEqual([])
})

it.each([
  ['a call', 1],
  ['the camera that its engineer has opened', 0],
])('sends what came before %s, and asks him to go on when he is back', async (_, alarms) => {
  const button = await mountRecorder(async () => ({ getTracks: () => [] }))
  Object.assign(navigator, { userActivation: { isActive: !alarms } })
  let sent = 0
  intercept(url => void (sent += Number(url.includes(communicationUpload.path))))
  vi.useFakeTimers({ toFake: ['Date'] })
  await button.trigger('click')
  await flushPromises()
  vi.setSystemTime(Date.now() + 40_000)
  await switchApps()
  await vi.waitUntil(() => sent)
  expect(vibrate).toHaveBeenCalledTimes(alarms)
  expect(button.text()).toBe('点击开始录音')
  expect(shownModals[0].title).toBe('录音已中断')
  shownModals[0].answer(true)
  await expect.poll(() => button.text()).toBe('点击暂停')
})

const workOrderId = demoOrderId('rescueRepairs')
const photosOf = (page: VueWrapper) => page.findAll('[aria-label^=照片]').length
async function takePhoto(page: VueWrapper) {
  await page.get('[aria-label=添加照片]').trigger('click')
  await flushPromises()
  await chooseInBrowser(photo())
}

it('shows a photo once that was there before the list of them came', async () => {
  await signInAs(cast.engineer)
  let answer!: () => void
  const held = new Promise<void>(resolve => (answer = resolve))
  const openAndTake = async () => {
    const page = await mountPage({ render: () => h(Recorder, { workOrderId }) })
    await takePhoto(page)
    await expect.poll(() => photosOf(page)).toBe(1)
    return page
  }
  await openAndTake()
  intercept(url => (url.includes(getRecorderList.path) ? held : undefined))
  const page = await openAndTake()
  answer()
  await expect.poll(() => photosOf(page)).toBe(2)
})

it('stores a photo once whose answer got lost before the phone ended the app', async () => {
  await signInAs(cast.engineer)
  const open = () => mountPage({ render: () => h(Recorder, { workOrderId }) })
  const before = await open()
  loseAnswer(new RegExp(communicationUpload.path))
  await takePhoto(before)
  await expect.poll(() => before.find('[aria-label=重新上传]').exists()).toBe(true)
  await endApp()
  const page = await open()
  await vi.waitUntil(() => !keptDescriptions.get() || !Object.keys(keptDescriptions.get()!).length)
  expect(photosOf(page)).toBe(1)
  expect((await getRecorderList({ workOrderId })).photoUrlList).toHaveLength(1)
})

it('goes on with its photos when a colleague ends the form around it', async () => {
  await signInAs(cast.engineer)
  const answer = holdUp(new RegExp(communicationUpload.path))
  const isOpen = ref(true)
  const page = await mountPage({
    setup() {
      useUnsaved('payer', () => (isOpen.value ? {} : undefined))
      return () => h(Recorder, { workOrderId })
    },
  })
  await takePhoto(page)
  isOpen.value = false
  await flushPromises()
  answer()
  await expect.poll(() => photosOf(page)).toBe(1)
})

it('stores a recording once that is sent again after its answer got lost', async () => {
  await signInAs(cast.engineer)
  loseAnswer(new RegExp(communicationUpload.path))
  await sendRecording(workOrderId, new File(['x'], 'voice.m4a'))
  vi.stubGlobal('fetch', async () => new Response('x')) // reads the recording from the phone
  onTestFinished(() => void vi.unstubAllGlobals())
  const [unsent] = unsentOf(workOrderId).value
  expect(await sendAgain(unsent)).toBeTruthy()
  expect((await getRecorderList({ workOrderId })).voiceList).toHaveLength(1)
})

it('shows a recording from its beginning again once it was heard', async () => {
  await signInAs(cast.engineer)
  await sendRecording(workOrderId, new File(['x'], 'voice.m4a'))
  const page = await mountPage({ render: () => h(Recorder, { workOrderId }) })
  await expect.poll(() => page.find('audio').exists()).toBe(true)
  const audio = page.get('audio')
  Object.defineProperty(audio.element, 'duration', { value: 40 })
  audio.element.currentTime = 40
  await audio.trigger('timeupdate')
  expect(page.get('.audio-player').text()).toContain('00:4000:40')
  for (const event of ['pause', 'ended', 'timeupdate']) await audio.trigger(event)
  expect(page.get('.audio-player').text()).toContain('00:0000:40')
})

it('sends what found no line once it is back, also from another page', async () => {
  await signInAs(cast.engineer)
  const page = await mountPage({ render: () => h(Recorder, { workOrderId }) })
  intercept(url => (url.includes(communicationUpload.path) ? Promise.reject(new TypeError()) : undefined))
  for (const talk of ['x', 'y']) await sendRecording(workOrderId, new File([talk], 'voice.m4a'))
  // Now only the list of recordings fails to load.
  intercept(url => (url.includes(getRecorderList.path) ? Promise.reject(new TypeError()) : undefined))
  vi.stubGlobal('fetch', async (uri: string) => new Response(uri)) // reads the recording from the phone
  onTestFinished(() => void vi.unstubAllGlobals())
  expect(page.text()).toContain('有一段录音未上传成功')
  noteLineBack()
  await expect.poll(() => page.findAll('audio')).toHaveLength(2)
  expect(page.text()).not.toContain('有一段录音未上传成功')

  intercept(url => (url.includes(communicationUpload.path) ? Promise.reject(new TypeError()) : undefined))
  await sendRecording(workOrderId, new File(['z'], 'voice.m4a'))
  intercept(() => undefined)
  await mountPage(() => null)
  noteLineBack()
  await expect.poll(async () => (await getRecorderList({ workOrderId })).voiceList).toHaveLength(3)
})

it.each([
  ['taken', cast.stationManager],
  ['refused, as in another organisation', at(cast.stationManager, orgs.socialStation)],
])('sends a recording by itself once that is %s', async (_, sender) => {
  await signInAs(cast.stationManager)
  await mountPage(() => null)
  intercept(url => (url.includes(communicationUpload.path) ? Promise.reject(new TypeError()) : undefined))
  for (const talk of ['x', 'y']) await sendRecording(workOrderId, new File([talk], 'voice.m4a'))
  vi.stubGlobal('fetch', async (uri: string) => new Response(uri)) // reads the recording from the phone
  onTestFinished(() => void vi.unstubAllGlobals())
  await signInAs(sender)
  let sent = 0
  let answer!: () => void
  const held = new Promise<void>(resolve => (answer = resolve))
  intercept(url => (url.includes(communicationUpload.path) ? (sent++, held) : undefined))
  noteLineBack()
  await vi.waitUntil(() => sent)
  await switchApps()
  answer()
  await allAnswered()
  await switchApps()
  await allAnswered()
  expect(sent).toBe(2)
})

it('offers no recording again that has arrived while its user was in another organisation', async () => {
  const manager = cast.stationManager
  await signInAs(manager)
  let answer: (() => void) | undefined
  intercept(url => {
    if (url.includes(communicationUpload.path)) return new Promise<void>(resolve => (answer = resolve))
  })
  const sent = sendRecording(workOrderId, new File(['x'], 'voice.m4a'))
  await vi.waitUntil(() => answer)
  sentShare.value = 1
  await signInAs(at(manager, orgs.socialStation))
  answer!()
  expect(await sent).toBeTruthy()
  await signInAs(manager)
  expect([unsentOf(workOrderId).value, sentShare.value]).toEqual([[], 0])
})
