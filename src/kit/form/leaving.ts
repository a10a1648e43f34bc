import { modal } from '@/runtime/feedback'
import { navigation, pressBack, type StackPage } from '@/runtime/stack'

/** The page that the user has decided to leave, whatever gets lost. */
let leaving: StackPage | undefined

/** Going back would drop something, so the page asks first, until the answer is called. `loss` is the question, if there is one. */
export function guard(page: StackPage, loss: () => string | undefined) {
  async function ask(content: string) {
    if (!(await modal({ content }, page))) return
    leaving = page
    if (!pressBack()) void navigation.back() // home, from the first page
    leaving = undefined
  }
  function hold() {
    const content = leaving === page ? undefined : loss()
    if (content) void ask(content)
    return Boolean(content)
  }
  page.backHandlers.add(hold)
  page.losses.add(loss)
  return () => {
    page.backHandlers.delete(hold)
    page.losses.delete(loss)
  }
}
