import { createPinia, setActivePinia } from 'pinia'
import { beforeEach, vi } from 'vitest'
import { loadStorage } from '@/device/storage'
import { loadLanguage } from '@/locale'
import { resetFeedback } from '@/runtime/feedback'
import { resetPageStack } from '@/runtime/stack'
import { clearDataSet } from '@server/core/dataSet'
import { installTestRouter } from './page'

/** Lists that draw only what is visible need a size, which this DOM doesn't have. */
globalThis.ResizeObserver = class {
  constructor(private report: ResizeObserverCallback) {}
  observe(target: Element) {
    const entry = { target, contentRect: new DOMRect(0, 0, 375, 812) } as ResizeObserverEntry
    queueMicrotask(() => this.report([entry], this))
  }
  unobserve() {}
  disconnect() {}
}

/** There is no canvas here. Stories look at the charts. */
vi.mock('@/kit/display/charts', () => ({
  createChart: () => ({ on() {}, setOption() {}, clear() {}, resize() {}, dispose() {} }),
}))

/** Requests go to the back-end in this process; nothing else is there. */
globalThis.fetch = () => Promise.reject(new Error('no network in tests'))

beforeEach(async () => {
  clearDataSet()
  localStorage.clear()
  sessionStorage.clear()
  vi.spyOn(navigator, 'language', 'get').mockReturnValue('zh-CN')
  await loadStorage()
  await loadLanguage()
  resetPageStack()
  installTestRouter()
  resetFeedback()
  setActivePinia(createPinia())
})
