import { onScopeDispose } from 'vue'
import { sendingsOf } from '@/request/repeats'
import { modal, type Modal } from '@/runtime/feedback'
import { insteadOfBack } from '@/runtime/lifecycle'
import { isHidden } from '@/runtime/loads'
import { lossesOf } from '@/runtime/losses'
import { navigation, pressBack, useStackPage, type StackPage } from '@/runtime/stack'

type Question = string | Modal

/** The page that the user has agreed to leave, so that it asks nothing more. */
let leaving: StackPage | undefined

/** Pages whose form has been submitted or ended meanwhile: they say so in place of their buttons. */
export const endedForms = new WeakSet<StackPage>()

/** Whether the form can't be sent any more, so that leaving asks nothing. */
const isReadOnly = (page: StackPage) => endedForms.has(page) || isHidden(page)

/** Asks before going back where `lossOf` returns a question. Returns a function that ends this. */
export function guard(page: StackPage, lossOf: () => Question | undefined) {
  const loss = () => (isReadOnly(page) ? undefined : lossOf())
  async function leaveIfConfirmed(question: Question) {
    if (!(await modal(typeof question === 'string' ? { content: question } : question, page))) return
    leaving = page
    if (!pressBack()) void navigation.back() // from the first page, this leads home
    leaving = undefined
  }
  function holdBack() {
    const question = leaving === page ? undefined : loss()
    if (question) void leaveIfConfirmed(question)
    return Boolean(question)
  }
  page.backHandlers.add(holdBack)
  lossesOf(page).add(loss)
  return () => {
    page.backHandlers.delete(holdBack)
    lossesOf(page).delete(loss)
  }
}

/** For a page with its own question. The user is asked only once, whatever else would get lost. */
export const askBeforeLeaving = (loss: () => Question | undefined) =>
  onScopeDispose(guard(useStackPage(), loss))

/**
 * Lets the back button end the editing within a page, and only then leave the page. While the page is saving, it leaves at
 * once.
 */
export function backEnds(isEditing: () => unknown, end: () => unknown) {
  const page = useStackPage()
  insteadOfBack(() => {
    if (!isEditing() || sendingsOf(page).length) return false
    end()
  })
}
