/** What is wrong, and what the user is told then. */
export type Check = [isWrong: unknown, message: string]

/** The message of the first check that finds something wrong. */
export const firstWrong = (checks: readonly Check[]) => checks.find(([isWrong]) => isWrong)?.[1]
