/**
 * For a question to the server whether something may be sent, such as whether there is one already. Another tap doesn't
 * ask again while the input stays the same: if only the last answer got lost, it would find the first try itself.
 */
export function askedOnce<Input, Answer>(ask: (input: Input) => Promise<Answer>) {
  let granted: { input: string; answer: Answer } | undefined
  return async (input: Input) => {
    const now = JSON.stringify(input)
    if (granted?.input === now) return granted.answer
    const answer = await ask(input)
    if (answer) granted = { input: now, answer }
    return answer
  }
}
