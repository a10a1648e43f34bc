import { delay } from 'es-toolkit'
import { shallowReactive, shallowRef, toValue, watch } from 'vue'
import { inForeground } from './lifecycle'
import { hasGone, topPage, type StackPage } from './stack'

interface Toast {
  message: string
  icon?: 'success' | 'fail'
  /** In the middle unless said otherwise. */
  position?: 'top'
}
export interface Modal {
  title?: string
  content?: string
  confirmText?: string
  cancelText?: string
  /** False: the user can only confirm. */
  showCancel?: boolean
  /** Both answers do something, so the back key gives neither. */
  mustAnswer?: boolean
}

/** Shows while its page is on top, and goes with it. Without a page it is the app's, and shows over all. */
interface Owned {
  page?: StackPage | null
}
export const isInSight = ({ page }: Owned) => !page || page === topPage.value
const isOrphan = ({ page }: Owned) => Boolean(page && hasGone(page))

export const shownToast = shallowRef<Toast>()
export const shownChoice = shallowRef<Owned & { options: string[]; answer: (position: number) => void }>()
export const shownPreview = shallowRef<{
  images: string[]
  startPosition: number
  save?: (image: string) => unknown
}>()
export const shownModals = shallowReactive<
  (Modal & Owned & { id: number; answer: (confirmed: boolean) => void })[]
>([])
/** Of a loading indicator. A function tells how far it is. */
export type Title = string | (() => string)
export const shownLoadings = shallowReactive<(Owned & { title: Title })[]>([])

/** Whether the user sees a question. */
export const isAsking = () => [...shownModals, shownChoice.value ?? []].flat().some(isInSight)

watch(topPage, () => {
  for (const shown of shownModals.filter(isOrphan)) shownModals.splice(shownModals.indexOf(shown), 1)
  if (shownChoice.value && isOrphan(shownChoice.value)) shownChoice.value = undefined
  shownPreview.value = undefined
})

let lastModal = 0
let toastTimer: ReturnType<typeof setTimeout> | undefined
let toastDuration: number
/** Until when the shown toast is being read. One about a load gives way at once. */
let readUntil = 0
/** Whether toasts go by themselves. In tests each stays until the next: a busy machine may look too late. */
export const toasts = { go: true }

function startReading() {
  clearTimeout(toastTimer)
  readUntil = performance.now() + toastDuration
  toastTimer = setTimeout(
    () => toasts.go && inForeground.value && (shownToast.value = undefined),
    toastDuration,
  )
}
/** What came of his last tap waits for a user who has taken a call meanwhile. */
watch(inForeground, isBack => isBack && shownToast.value && startReading())

/** A short message over everything; it goes by itself and never removes a loading indicator. */
export function toast(
  message: string,
  { duration = 2000, ...look }: Omit<Toast, 'message'> & { duration?: number } = {},
) {
  if (!message) return
  shownToast.value = { message, ...look }
  toastDuration = duration
  startReading()
}

/** Milliseconds. While the page is covered, what came of the user's last tap is still to be told. */
const timeToRead = () => (shownLoadings.some(isInSight) ? 100 : readUntil - performance.now())
async function untilRead() {
  for (let left; (left = timeToRead()) > 0;) await delay(left)
}

/**
 * Says that something hasn't loaded, once what came of the user's last tap has been read: right after "保存成功" it would
 * pass for the outcome of the save, and he would enter the same again. By then it may load anew: the loader's `latest` knows.
 * On another page it would pass for that one's failure, and on his return, also from another app, the page loads again.
 */
export function toastFailedLoad(
  message: string,
  last: (read: Promise<void>, tell: () => void) => Promise<void>,
  page: StackPage,
) {
  if (!message) return
  function tell() {
    if (!inForeground.value || !isInSight({ page })) return
    toast(message)
    readUntil = 0
  }
  if (timeToRead() <= 0) tell()
  else void last(untilRead(), tell)
}

/** Asks, and answers whether the user confirmed. This, `choose` and `loading` come to pages by `usePage`. */
export function modal(options: Modal, page: Owned['page'] = topPage.value): Promise<boolean> {
  return new Promise(resolve => {
    const shown = {
      ...options,
      page,
      id: ++lastModal,
      answer(confirmed: boolean) {
        const index = shownModals.indexOf(shown)
        if (index < 0) return
        shownModals.splice(index, 1)
        resolve(confirmed)
      },
    }
    shownModals.push(shown)
  })
}

/** Offers a few actions in a sheet from below. Answers with the position of the chosen one, or -1. */
export function choose(options: string[], page = topPage.value): Promise<number> {
  return new Promise(resolve => {
    if (isOrphan({ page })) return
    shownChoice.value?.answer(-1)
    shownChoice.value = {
      options,
      page,
      answer(position) {
        shownChoice.value = undefined
        resolve(position)
      },
    }
  })
}

/** Shows pictures over the whole screen, from the given one on. With `save` it offers "保存图片". */
export function previewImages(images: string[], startPosition = 0, save?: (image: string) => unknown) {
  if (images.length) shownPreview.value = { images, startPosition, save }
}

/** The home page and those of digital marketing show the loading of their lists in the lists themselves. */
function isShownElsewhere(title: string, page?: StackPage) {
  const route = page?.route.path.slice(1) ?? ''
  return title.includes('加载中') && (route.includes('digitalMarketing') || route === 'pages/index')
}

/** Covers the page with a loading indicator until the answer is called. */
function showLoading(title: Title, page?: StackPage): () => void {
  if (isShownElsewhere(toValue(title), page)) return () => {}
  const shown = { title, page }
  shownLoadings.push(shown)
  return () => {
    const index = shownLoadings.indexOf(shown)
    if (index >= 0) shownLoadings.splice(index, 1)
  }
}

/** Shows the loading indicator for as long as the task runs. */
export async function loading<T>(title: Title, task: () => Promise<T>, page = topPage.value): Promise<T> {
  const hide = showLoading(title, page)
  if (isInSight({ page })) (document.activeElement as HTMLElement | null)?.blur() // or one could type on below it
  try {
    return await task()
  } finally {
    hide()
  }
}

/** For tests. */
export function resetFeedback() {
  clearTimeout(toastTimer)
  readUntil = 0
  shownToast.value = undefined
  shownChoice.value = undefined
  shownPreview.value = undefined
  shownModals.splice(0)
  shownLoadings.splice(0)
}
