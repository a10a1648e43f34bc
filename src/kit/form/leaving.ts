import { onScopeDispose } from 'vue'
import { sentBy } from '@/request/repeats'
import { modal, type Modal } from '@/runtime/feedback'
import { insteadOfBack } from '@/runtime/lifecycle'
import { isHidden } from '@/runtime/loads'
import { lossesOf } from '@/runtime/losses'
import { navigation, pressBack, useStackPage, type StackPage } from '@/runtime/stack'

type Question = string | Modal

/** The page that the user has decided to leave, whatever gets lost. */
let leaving: StackPage | undefined

/** Pages whose form has been submitted or ended meanwhile, which stands in place of its actions. */
export const endedForms = new WeakSet<StackPage>()

/** A colleague has ended its record or got it, and the page says so: what was typed can only be read. */
const takesNothing = (page: StackPage) => endedForms.has(page) || isHidden(page)

/** Going back would drop something, so the page asks first, until the answer is called. `loss` is the question, if there is one. */
export function guard(page: StackPage, lossOf: () => Question | undefined) {
  const loss = () => (takesNothing(page) ? undefined : lossOf())
  async function ask(question: Question) {
    if (!(await modal(typeof question === 'string' ? { content: question } : question, page))) return
    leaving = page
    if (!pressBack()) void navigation.back() // home, from the first page
    leaving = undefined
  }
  function hold() {
    const question = leaving === page ? undefined : loss()
    if (question) void ask(question)
    return Boolean(question)
  }
  page.backHandlers.add(hold)
  lossesOf(page).add(loss)
  return () => {
    page.backHandlers.delete(hold)
    lossesOf(page).delete(loss)
  }
}

/** For a page that asks in its own words. However much gets lost, its user is asked once. */
export const askBeforeLeaving = (loss: () => Question | undefined) =>
  onScopeDispose(guard(useStackPage(), loss))

/**
 * Going back ends the editing within a page before it leaves that. What is being saved can't be taken back: then it leaves
 * at once, as everywhere, and what was entered is there again if that fails.
 */
export function backEnds(isEditing: () => unknown, end: () => unknown) {
  const page = useStackPage()
  insteadOfBack(() => {
    if (!isEditing() || sentBy(page).length) return false
    end()
  })
}
