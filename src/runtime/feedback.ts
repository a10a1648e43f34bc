import { shallowReactive, shallowRef } from 'vue'
import { topPage } from './stack'

export interface Toast {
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
}

export const shownToast = shallowRef<Toast>()
export const shownChoice = shallowRef<{ options: string[]; answer: (position: number) => void }>()
export const shownPreview = shallowRef<{ images: string[]; startPosition: number }>()
export const shownModals = shallowReactive<(Modal & { answer: (confirmed: boolean) => void })[]>([])
export const shownLoadings = shallowReactive<{ title: string }[]>([])

let toastTimer: ReturnType<typeof setTimeout> | undefined

/** A short message over everything; it goes by itself and never removes a loading indicator. */
export function toast(
  message: string,
  { duration = 2000, ...look }: Omit<Toast, 'message'> & { duration?: number } = {},
) {
  if (!message) return
  clearTimeout(toastTimer)
  shownToast.value = { message, ...look }
  toastTimer = setTimeout(() => (shownToast.value = undefined), duration)
}

/** Asks, and answers whether the user confirmed. */
export function modal(options: Modal): Promise<boolean> {
  return new Promise(resolve => {
    const shown = {
      ...options,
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
export function choose(options: string[]): Promise<number> {
  shownChoice.value?.answer(-1)
  return new Promise(resolve => {
    shownChoice.value = {
      options,
      answer(position) {
        shownChoice.value = undefined
        resolve(position)
      },
    }
  })
}

/** Shows pictures over the whole screen, from the given one on. */
export function previewImages(images: string[], startPosition = 0) {
  if (images.length) shownPreview.value = { images, startPosition }
}

/** The home page and the marketing pages show the loading of their lists in the lists themselves. */
function isShownElsewhere(title: string) {
  const route = topPage.value?.route.path.slice(1) ?? ''
  return title.includes('加载中') && (route.includes('digitalMarketing') || route === 'pages/index')
}

/** Covers the page with a loading indicator until the answer is called. */
export function showLoading(title: string): () => void {
  if (isShownElsewhere(title)) return () => {}
  const shown = { title }
  shownLoadings.push(shown)
  return () => {
    const index = shownLoadings.indexOf(shown)
    if (index >= 0) shownLoadings.splice(index, 1)
  }
}

/** Shows the loading indicator for as long as the task runs. */
export async function loading<T>(title: string, task: () => Promise<T>): Promise<T> {
  const hide = showLoading(title)
  try {
    return await task()
  } finally {
    hide()
  }
}

/** For tests. */
export function resetFeedback() {
  clearTimeout(toastTimer)
  shownToast.value = undefined
  shownChoice.value = undefined
  shownPreview.value = undefined
  shownModals.splice(0)
  shownLoadings.splice(0)
}
