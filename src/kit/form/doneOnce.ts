import { useStackPage } from '@/runtime/stack'

/**
 * For a step that another one follows: a save before its submission, or a question to the server whether something may
 * be sent. Once it has gone well, another tap goes on after it while the input stays the same. Done again, a save could
 * find its record submitted already, and a question the first try itself, if only the last answer got lost. A question has
 * a name, by which `useUnsaved` keeps its answer beside the form: the phone may have ended the app before that last answer.
 * One about the whole form is called "check", and still holds for the same form once its user has started the app anew.
 */
export function doneOnce<Input, Answer>(act: (input: Input) => Promise<Answer>, question = '') {
  const done = question ? useStackPage().answered : {}
  return async (input: Input) => {
    const body = JSON.stringify(input)
    if (done[question]?.body === body) return done[question].answer as Answer
    delete done[question] // without an answer, nobody knows what is stored
    const answer = await act(input)
    if (answer) done[question] = { body, answer }
    return answer
  }
}
