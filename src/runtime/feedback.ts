import { delay } from 'es-toolkit'
import { shallowReactive, shallowRef, toValue, watch } from 'vue'
import { inForeground } from './lifecycle'
import { hasGone, topPage, type StackPage } from './stack'

interface Toast {
  message: string
  icon?: 'success' | 'fail'
  /** Otherwise in the middle. */
  position?: 'top'
}
export interface Modal {
  title?: string
  content?: string
  confirmText?: string
  cancelText?: string
  /** With false, the user can only confirm. */
  showCancel?: boolean
  /** Both answers have consequences, so the back key doesn't close the question. */
  mustAnswer?: boolean
}

/** Shows only while this page is on top, and ends with it. Without a page, it shows over all pages. */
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
/** The text of a loading indicator. A function can show the progress. */
export type Title = string | (() => string)
export const shownLoadings = shallowReactive<(Owned & { title: Title })[]>([])

export const isAsking = () => [...shownModals, shownChoice.value ?? []].flat().some(isInSight)

watch(topPage, () => {
  for (const shown of shownModals.filter(isOrphan)) shownModals.splice(shownModals.indexOf(shown), 1)
  if (shownChoice.value && isOrphan(shownChoice.value)) shownChoice.value = undefined
  shownPreview.value = undefined
})

let lastModal = 0
let toastTimer: ReturnType<typeof setTimeout> | undefined
let toastDuration: number
/** When the shown toast has been read. A toast about a failed load can be replaced at once. */
let readUntil = 0
/** Whether toasts disappear. In tests they stay until the next one, since a slow machine may look too late. */
export const toasts = { go: true }

function startReading() {
  clearTimeout(toastTimer)
  readUntil = performance.now() + toastDuration
  toastTimer = setTimeout(
    () => toasts.go && inForeground.value && (shownToast.value = undefined),
    toastDuration,
  )
}
/** A toast shows its full time again when the user returns to the app. */
watch(inForeground, isBack => isBack && shownToast.value && startReading())

/** A short message over everything, which disappears after a while. A loading indicator stays. */
export function toast(
  message: string,
  { duration = 2000, ...look }: Omit<Toast, 'message'> & { duration?: number } = {},
) {
  if (!message) return
  shownToast.value = { message, ...look }
  toastDuration = duration
  startReading()
}

/** The milliseconds until the shown toast has been read. While a submission covers the page, its toast is still to come. */
const timeToRead = () => (shownLoadings.some(isInSight) ? 100 : readUntil - performance.now())

/**
 * Shows the failure of a load, once the toast before it has been read: right after "保存成功", it would seem to be the result of
 * the save. Whoever has left the page or the app by then is told nothing.
 */
export async function toastFailedLoad(message: string, page: StackPage) {
  for (let left; (left = timeToRead()) > 0;) await delay(left)
  if (!inForeground.value || !isInSight({ page })) return
  toast(message)
  readUntil = 0
}

/** Asks a question. Returns whether the user confirmed. Pages take this, `choose` and `loading` from `usePage`. */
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

/** Offers a few actions in a sheet. Returns the position of the chosen one, or -1. */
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

/** Shows pictures in full screen, from `startPosition` on. With `save`, they can be saved. */
export function previewImages(images: string[], startPosition = 0, save?: (image: string) => unknown) {
  if (images.length) shownPreview.value = { images, startPosition, save }
}

/** The lists on the home page and in digital marketing have a loading sign of their own. */
function isShownElsewhere(title: string, page?: StackPage) {
  const route = page?.route.path.slice(1) ?? ''
  return title.includes('加载中') && (route.includes('digitalMarketing') || route === 'pages/index')
}

/** Covers the page with a loading indicator until the returned function is called. */
function showLoading(title: Title, page?: StackPage): () => void {
  if (isShownElsewhere(toValue(title), page)) return () => {}
  const shown = { title, page }
  shownLoadings.push(shown)
  return () => {
    const index = shownLoadings.indexOf(shown)
    if (index >= 0) shownLoadings.splice(index, 1)
  }
}

/** Covers the page with a loading indicator while the task runs. */
export async function loading<T>(title: Title, task: () => Promise<T>, page = topPage.value): Promise<T> {
  const hide = showLoading(title, page)
  if (isInSight({ page })) (document.activeElement as HTMLElement | null)?.blur() // closes the keyboard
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
