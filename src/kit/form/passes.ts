import type { toast } from '@/runtime/feedback'
import type { Check } from '@/utils/checks'
import { complain } from './complain'

/** Complains of the first that is wrong, and answers whether all is well. What is sent has `checks` for that. */
export function passes(checks: readonly Check[], look?: Parameters<typeof toast>[1]) {
  const [, complaint, about] = checks.find(([isWrong]) => isWrong) ?? []
  complain(complaint, about, look)
  return !complaint
}
