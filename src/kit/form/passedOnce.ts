/**
 * For a `confirm` that asks the server whether something may be sent. What has passed isn't asked again while the input
 * stays the same: the first try may have been stored although its answer got lost, and would stand in its own way.
 */
export function passedOnce<Answer>(input: () => unknown, ask: () => Promise<Answer>) {
  let passed: { input: string; answer: Answer } | undefined
  return async () => {
    const asked = JSON.stringify(input())
    if (passed?.input === asked) return passed.answer
    const answer = await ask()
    passed = answer ? { input: asked, answer } : undefined
    return answer
  }
}
