import { refuseUnless } from '@server/core/refusal'

/** Refuses with the first fault of a list that the forms check, too. */
export function refuseFaults(faults: [isWrong: unknown, message: string][]) {
  for (const [isWrong, message] of faults) refuseUnless(!isWrong, message)
}
