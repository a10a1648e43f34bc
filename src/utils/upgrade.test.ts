/*
 * Checks how versions compare, when the server is asked, which answers open the dialog and which
 * addresses an update may be installed from. The checks run against a mocked `fetch` and a faked
 * date, the installation against a mocked plugin.
 */
import { flushPromises } from '@vue/test-utils'
import { beforeEach, describe, expect, it, onTestFinished, vi } from 'vitest'
import { storage } from '@/device/storage'
import { resetFeedback, shownModals } from '@/runtime/feedback'
import { enterApp, leaveApp } from '@/testing/phone'
import { checkUpdate, compareVersion } from './upgrade'

// Parts compare as numbers, so 3 is below 10 in '2.3.1' and '2.10.0'. With '1.2.0' and '1.2' the
// shared parts are equal, and the longer text wins. The 'x' gives NaN, which is never greater than
// 0.
it.each([
  ['2.1.0', '2.0.9', true],
  ['2.0.9', '2.1.0', false],
  ['2.3.1', '2.10.0', false],
  ['1.2.0', '1.2', true],
  ['1.2', '1.2.0', false],
  ['1.2.0', '1.2.0', false],
  ['1.x', '1.0', false],
  ['1.0', '', false],
])('%s is newer than %s: %s', (current, offered, isNewer) => {
  expect(compareVersion(current, offered)).toBe(isNewer)
})

describe('checkUpdate', () => {
  const offer = { version: '9.0.0', type: 'HOT', downloadURL: 'https://updates.example/9' }
  let answer: { status?: number; body: object }
  // Builds a new response for each call, because a body can be read only once.
  const server = vi.fn(async () => Response.json(answer.body, { status: answer.status ?? 200 }))

  beforeEach(() => {
    // Only the date is faked, so that real timers still run for `flushPromises`.
    vi.useFakeTimers({ toFake: ['Date'] })
    server.mockClear()
    answer = { body: { code: null, data: offer } }
    vi.spyOn(globalThis, 'fetch').mockImplementation(server)
  })

  async function check() {
    // Not awaited, since `checkUpdate` doesn't end until its dialog is answered, and these tests
    // leave it open.
    void checkUpdate()
    await flushPromises()
    return shownModals.length
  }

  it('asks the server once a minute at most, also when the clock is set back', async () => {
    const asked = []
    // The steps add up: 30 seconds after the first check is too early, 70 is late enough, and two
    // hours back counts by its distance.
    for (const seconds of [0, 30, 40, -7200]) {
      vi.setSystemTime(Date.now() + seconds * 1000)
      await check()
      asked.push(server.mock.calls.length)
    }
    expect(asked).toEqual([1, 1, 2, 3])
  })

  it.each([
    ['a newer version', { code: null, data: offer }, 1],
    ['a newer version under the code for updates', { code: 10001, data: offer }, 1],
    ['another code', { code: 500, data: offer }, 0],
    ['the same version', { code: null, data: { ...offer, version: '1.0.0' } }, 0],
    ['an older version', { code: null, data: { ...offer, version: '0.9.9' } }, 0],
    ['nothing', { code: null }, 0],
  ])('for %s shows the dialog as often as it should', async (_, body, dialogs) => {
    answer = { body }
    expect(await check()).toBe(dialogs)
    // Without the time of the last check, the next one asks the server again, so it's the open
    // dialog that prevents a second.
    storage.remove('lastTimeOfCheck')
    expect(await check()).toBe(dialogs) // never two at once
    resetFeedback()
  })

  it('is silent when the server fails', async () => {
    answer = { status: 500, body: { data: offer } }
    expect(await check()).toBe(0)
    // A status other than 200 ends the check before its body is read, so the offer in it isn't
    // stored.
    expect(storage.get('lastTimeOfCheckUpgradeData')).toBe('')
  })
})

// With a key, plain http will do. Without one, both the server and the download need https.
it.each([
  ['', 'https://updates.example/', 'https://files.example/9', true],
  ['', 'https://updates.example/', 'http://files.example/9', false],
  ['', 'http://updates.example/', 'https://files.example/9', false],
  ['MIIB', 'http://updates.example/', 'http://files.example/9', true],
])('with the key "%s", a phone that asks %s installs %s: %s', async (key, server, downloadURL, isTaken) => {
  const downloadBundle = vi.fn(async () => {})
  const [addListener, setNextBundle, reload] = [async () => ({ remove() {} }), async () => {}, vi.fn()]
  const LiveUpdate = { downloadBundle, addListener, setNextBundle, reload }
  vi.stubEnv('VITE_UPDATE_KEY', key)
  vi.stubEnv('VITE_UPDATE_URL', server)
  enterApp('android', { '@capawesome/capacitor-live-update': { LiveUpdate } })
  onTestFinished(() => (vi.unstubAllEnvs(), leaveApp()))
  // These imports shadow those at the top and follow the stubs and `enterApp`, which matters for
  // values that a module reads once, as it loads.
  await (await import('@/locale')).loadLanguage()
  const { shownModals, shownToast } = await import('@/runtime/feedback')
  const { getUpdateDialog } = await import('./upgrade')

  const updating = getUpdateDialog({ version: '9.0.0', type: 'HOT', downloadURL })
  // The dialog is open as soon as the call returns its promise, and has to be answered before that
  // promise is awaited.
  shownModals[0].answer(true)
  await updating
  // An accepted update makes one download and one reload, a refused one neither, but a toast.
  expect(downloadBundle.mock.calls.length + reload.mock.calls.length).toBe(isTaken ? 2 : 0)
  expect(shownToast.value?.message).toBe(isTaken ? undefined : '下载更新失败')
})
