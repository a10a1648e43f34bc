import { delay, mapValues } from 'es-toolkit'
import { watch } from 'vue'
import { choose, loading, modal, type Modal, type Title } from './feedback'
import { wouldLose } from './losses'
import type { Address, Addresses, Received } from './pages'
import { hasGone, isInFront, navigation, pressBack, topPage, useStackPage } from './stack'

/**
 * The moves, questions and timers of a page, for the page and its components: `const { open, back } = usePage()`. Moves do
 * nothing while another page is on top, and everything ends with the page.
 */
export function usePage() {
  const page = useStackPage()

  const inFront = <Move extends (...args: any[]) => unknown>(move: Move) =>
    ((...args) => (isInFront(page) ? move(...args) : Promise.resolve())) as Move

  return {
    open: inFront(navigation.open),
    redirect: inFront(navigation.redirect),
    relaunch: inFront(navigation.relaunch),
    back: inFront(navigation.back),
    backTo: inFront(navigation.backTo),
    /** Leaves a form by its "取消". As with the back button, unsaved text leads to a question first. */
    cancel: inFront(() => void (pressBack() || navigation.back())),

    /** Asks a question. Returns whether the user confirmed, or never resolves if the page has closed. */
    modal: (question: Modal) => modal(question, page),
    /** Offers a few actions in a sheet. Returns the position of the chosen one, or -1. */
    choose: (options: string[]) => choose(options, page),
    /** Covers this page with a loading indicator while the task runs. */
    loading: <T>(title: Title, task: () => Promise<T>) => loading(title, task, page),

    /** A timer: `after(1500, back)`. Under another page, it waits until the user returns. Resolves when `act` has ended. */
    async after(milliseconds: number, act: () => unknown) {
      if (milliseconds) await delay(milliseconds)
      while (topPage.value !== page) {
        if (hasGone(page)) return
        await new Promise(resolve => watch(topPage, resolve, { once: true, flush: 'post' }))
      }
      return act()
    },
    isOnTop: () => topPage.value === page,
    hasGone: () => hasGone(page),
    /** Whether leaving the page would lose something that was typed. */
    wouldLose: () => wouldLose(page),
  }
}

/** Decodes a text that was encoded twice. */
function decoded(text: string) {
  try {
    const plain = decodeURIComponent(text)
    return encodeURIComponent(plain) === text ? plain : text
  } catch {
    return text
  }
}

/**
 * The query of the current page, typed by its address. Links from outside may have a key twice, or without a value, or
 * encoded twice.
 */
export const usePageQuery = <A extends Address>(_address: A) =>
  mapValues(useStackPage().route.query, value => {
    const [text] = [value].flat()
    return text ? decoded(text) : (text ?? undefined)
  }) as Received<Addresses[A]>
