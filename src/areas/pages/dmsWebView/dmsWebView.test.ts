import { flushPromises } from '@vue/test-utils'
import { expect, onTestFinished, test, vi } from 'vitest'
import type { Handlers } from '@/features/recorder/bridge'
import { hostChannel } from './channel'
import { buildDownloadHeader, buildSavedFileName, fileCalls, inferFileType } from './files'
import { getSsoCodeFromSrc } from './host'

/** A channel whose scripts run against a page that notes what it gets. */
function openChannel() {
  // Replies, events and capabilities share one list, so their order can be compared.
  const got: unknown[] = []
  const note = (text: string) => got.push(JSON.parse(text))
  const page = { _hostReply: note, __hostEvent: note, __hostCaps: (list: string[]) => got.push(list) }
  const picks: (() => void)[] = []
  const handlers = {
    'media.pick': () => new Promise(resolve => picks.push(() => resolve({ total: 1 }))),
    'ble.status': () => ({ hint: `it's "so"\n` }),
    'audio.start': () => {},
  } as unknown as Handlers
  // The script is really run, with the page as its window, so wrong quoting of quotes or line
  // breaks would fail here.
  const view = () => ({ send: (script: string) => new Function('window', script)(page) })
  const channel = hostChannel({ view, handlers, capabilities: () => ['file.save'], close: vi.fn() })
  onTestFinished(channel.destroy)
  const post = (...calls: string[]) => {
    // "media.pick 1" becomes a call of media.pick with the id 1.
    channel.getH5Message(
      calls.map(call => call.split(' ')).map(([method, id]) => ({ type: 'host.call', method, id })),
    )
    return flushPromises()
  }
  return { channel, got, picks, post, answered: () => got.map(reply => (reply as { id: string }).id).join() }
}

test('calls wait behind a pick, audio aside; repeats and unknown methods block nobody', async () => {
  const { post, picks, answered, got } = openChannel()
  // Pick 1 holds the channel, so both calls with id 2 and call 4 wait. The constructor call is
  // refused without a reply, and audio call 5 passes at once.
  await post('media.pick 1', 'ble.status 2', 'ble.status 2', 'constructor 3', 'ble.status 4', 'audio.start 5')
  expect(answered()).toBe('5')
  picks[0]()
  await post('media.pick 1')
  expect(answered()).toBe('5,1,2,4')
  expect(got.at(-1)).toEqual({ id: '4', ok: true, data: { hint: `it's "so"\n` } })
})

test('the late end of a cancelled call leaves the next one its channel', async () => {
  const { post, picks, answered } = openChannel()
  // The cancel frees the queue: pick 2 starts and holds the channel, and call 3 waits again. When
  // pick 1 ends, it is answered but must not let call 3 through.
  await post('media.pick 1', 'media.pick 2', 'ble.status 3', 'host.cancel other')
  picks[0]()
  await flushPromises()
  expect(answered()).toBe('1')
  picks[1]()
  await flushPromises()
  expect(answered()).toBe('1,2,3')
})

test('a page that has loaded gets the capabilities, then the newest event of each type', () => {
  const { channel, got } = openChannel()
  // Both events have the same type, so "ready" replaces "connecting" while the page loads.
  for (const state of ['connecting', 'ready'])
    channel.pushHostEvent({ type: 'ble.bindState', sn: 'A', state })
  expect(got).toEqual([])
  channel.pageLoaded()
  expect(got).toEqual([['file.save'], { type: 'ble.bindState', sn: 'A', state: 'ready' }])
})

// The fragment wins over the query, text that can't be decoded stays as it is, and "myssoCode" is
// another parameter.
test.each([
  ['/m/?a=1&ssoCode=a%2Bb', 'a+b'],
  ['/m/?ssoCode=main#/x?ssoCode=%E0', '%E0'],
  ['/m/?ssoCode=&b=1', ''],
  ['/m/?myssoCode=1', ''],
])('the code in %s', (address, code) => expect(getSsoCodeFromSrc(address)).toBe(code))

// The long names show a limit of 120 bytes in UTF-8 with the extension kept: 116 + 4 is 120. With
// 28 emoji it is 1 + 112 + 4 = 117, and a 29th would make 121.
test.each([
  ['a%2Fb.pdf', 'https://h/x', 'ab.pdf'],
  ['', 'https://h/report.xlsx?x=1#top', 'report.xlsx'],
  ['', 'https://h/..%2F..%2Fx', '....x'],
  ['..', 'https://h/', 'download'],
  ['手册', 'https://h/view?url=https%3A%2F%2Fh%2Fa.PDF', '手册.pdf'],
  [`${'a'.repeat(200)}.pdf`, '', `${'a'.repeat(116)}.pdf`],
  [`a${'😀'.repeat(40)}.pdf`, '', `a${'😀'.repeat(28)}.pdf`],
])('%s from %s is saved as one clean name', (name, address, saved) =>
  expect(buildSavedFileName(name, address)).toBe(saved),
)

test("saving takes only web addresses, keeps the page's headers and knows documents", async () => {
  await expect(
    fileCalls(new AbortController().signal)['file.save']({ url: 'file:///etc/passwd' }),
  ).rejects.toThrow('http')
  // The page's lower-case "origin" counts as the same header, so only the Referer is added.
  expect(buildDownloadHeader({ origin: 'own' }, 'o', 'r')).toEqual({ origin: 'own', Referer: 'r' })
  expect([inferFileType('x.DOCX', ''), inferFileType('x.zip', 'https://h/a.pdf')]).toEqual(['doc', ''])
})
