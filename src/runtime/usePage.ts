import { delay, mapValues } from 'es-toolkit'
import { watch } from 'vue'
import { createChannel } from './channel'
import { choose, loading, modal, type Modal, type Title } from './feedback'
import { wouldLose } from './losses'
import type { Address, Addresses, Received } from './pages'
import { hasGone, isInFront, navigation, pressBack, topPage, useStackPage } from './stack'

/**
 * What a page, or any component on it, does in its own name: `const { open, back } = usePage()`. An answer may
 * come when the user is long elsewhere, so it moves only while it is on top, and what it starts ends with it.
 */
export function usePage() {
  const page = useStackPage()

  const inFront = <Move extends (...args: any[]) => unknown>(move: Move, otherwise = async () => {}) =>
    ((...args) => (isInFront(page) ? move(...args) : otherwise())) as Move

  return {
    open: inFront(navigation.open, createChannel as never),
    redirect: inFront(navigation.redirect),
    relaunch: inFront(navigation.relaunch),
    back: inFront(navigation.back),
    backTo: inFront(navigation.backTo),
    /** Gives up a form: as with the back arrow, a question comes before what was typed is dropped. */
    cancel: inFront(() => void (pressBack() || navigation.back())),
    /** Events from and to the page that opened this one. */
    channel: page.channel,

    /** Asks, and answers whether the user confirmed. A page that has gone gets no answer. */
    modal: (question: Modal) => modal(question, page),
    /** Offers a few actions in a sheet. Answers with the position of the chosen one, or -1. */
    choose: (options: string[]) => choose(options, page),
    /** Covers this page, and no other, for as long as the task runs. */
    loading: <T>(title: Title, task: () => Promise<T>) => loading(title, task, page),

    /**
     * A timer: `after(1500, back)`. Under another page it waits for the user's return; it ends with the page. Answers
     * once `act` has ended, so that a submission's `next` may hold its lock until the page shows what has come of it.
     */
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
    /** Whether leaving it would drop something that was typed. */
    wouldLose: () => wouldLose(page),
  }
}

/** A text that is encoded as a whole has been so once too often. */
function decoded(text: string) {
  try {
    const plain = decodeURIComponent(text)
    return encodeURIComponent(plain) === text ? plain : text
  } catch {
    return text
  }
}

/**
 * The query of the page that the component stands on. The address gives it its type. Whatever has handed on a link may
 * have added a key again, left one without a value, or encoded one that was encoded already.
 */
export const usePageQuery = <A extends Address>(_address: A) =>
  mapValues(useStackPage().route.query, value => {
    const [text] = [value].flat()
    return text ? decoded(text) : (text ?? undefined)
  }) as Received<Addresses[A]>
