import { delay } from 'es-toolkit'
import { createPinia, setActivePinia } from 'pinia'
import { afterEach, beforeAll, beforeEach, vi } from 'vitest'
import { defineComponent } from 'vue'
import { createImClient } from '@/device/chat'
import { loadStorage } from '@/device/storage'
import { ownCopies } from '@/kit/media/ownCopies'
import { loadLanguage } from '@/locale'
import '@/router/subjects'
import { EventBus } from '@/runtime/emitter'
import { resetFeedback, shownModals, shownToast, toasts } from '@/runtime/feedback'
import { resetPageStack } from '@/runtime/stack'
import { watchTaps } from '@/runtime/taps'
import { clearDataSet } from '@server/core/dataSet'
import { installTestRouter } from './page'

toasts.go = false

/** This DOM has no layout, so the first 500 rows count as near the screen. */
vi.mock('virtua/vue', () => ({
  Virtualizer: defineComponent({
    props: ['data'],
    inheritAttrs: false,
    setup(props, { slots, expose }) {
      expose({ scrollToIndex() {} })
      return () =>
        props.data.slice(0, 500).flatMap((item: unknown, index: number) => slots.default!({ item, index }))
    },
  }),
}))

/** Gives busy machines more time. */
const { waitFor, waitUntil } = vi
vi.waitFor = (isTrue, options = 30_000) => waitFor(isTrue, options)
vi.waitUntil = (isTrue, options = 30_000) => waitUntil(isTrue, options)

/** Every observed element has the size of a phone's screen. */
globalThis.ResizeObserver = class {
  constructor(private report: ResizeObserverCallback) {}
  observe(target: Element) {
    const entry = { target, contentRect: new DOMRect(0, 0, 375, 812) } as ResizeObserverEntry
    queueMicrotask(() => this.report([entry], this))
  }
  unobserve() {}
  disconnect() {}
}

/** This DOM reads the name of a form's file byte by byte, where servers read UTF-8. */
for (const carrier of [Request.prototype, Response.prototype]) {
  if ('asRead' in carrier.formData) continue // the set-up runs for each file, on the same globals
  const asRead = carrier.formData
  async function formData(this: Body) {
    const form = await asRead.call(this)
    for (const [field, file] of form) {
      if (file instanceof File)
        form.set(field, new File([file], Buffer.from(file.name, 'latin1').toString(), file))
    }
    return form
  }
  carrier.formData = Object.assign(formData, { asRead })
}

/** An error that a page catches and reports fails the test. */
globalThis.reportError = thrown => void Promise.reject(thrown)

/** Requests go to the back-end in this process; nothing else is there. */
globalThis.fetch = () => Promise.reject(new Error('no network in tests'))

/** Prints the page's last message after a failure, since the page may have refused what the test waits for. */
beforeEach(({ onTestFailed }) =>
  onTestFailed(() => {
    const told = [shownToast.value?.message, ...shownModals.map(one => one.content ?? one.title)]
    const last = told.filter(Boolean).join('; ')
    if (last) console.log(`The page said last: ${last}`)
  }),
)

/** Test files share a document, which the last one may have left full. */
beforeAll(() => document.body.replaceChildren())

afterEach(() => {
  vi.useRealTimers()
  vi.restoreAllMocks()
})

const halfHour = 30 * 60_000
/**
 * Days end and shifts begin on the hour, in some time zones on the half hour. Shortly before, a test waits, so that the date
 * doesn't change while it runs.
 */
beforeEach(async () => {
  const left = halfHour - (Date.now() % halfHour)
  if (left < 20_000) await delay(left)
}, 60_000)

/** Returns what removes the listeners, or the next test's first tap could count as half of a double tap. */
beforeEach(() => watchTaps())

/** Ends what outlives a page, such as position reports. */
beforeEach(() => {
  resetPageStack()
  EventBus.emit('quitLogin')
})

beforeEach(async () => {
  // Dialling a number or quitting leaves this DOM at another address, and all files of a worker share it.
  if (!location.protocol.startsWith('http')) location.href = 'http://localhost:3000/'
  history.replaceState(null, '') // removes what `keptByPage` has stored
  clearDataSet()
  ownCopies.clear()
  localStorage.clear()
  sessionStorage.clear()
  vi.spyOn(navigator, 'language', 'get').mockReturnValue('zh-CN')
  await loadStorage()
  await loadLanguage()
  installTestRouter()
  resetFeedback()
  createImClient({ applicationId: '', address: '' }, { ready() {}, kickedOut() {} }) // replaces the signed-in chat of the last test
  setActivePinia(createPinia())
})
