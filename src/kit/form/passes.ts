import type { toast } from '@/runtime/feedback'
import type { Check } from '@/utils/checks'
import { complain } from './complain'

/** Shows the first complaint that applies. Returns whether there is none. A form that is sent has `checks` for this. */
export function passes(checks: readonly Check[], look?: Parameters<typeof toast>[1]) {
  const [, complaint, about] = checks.find(([isWrong]) => isWrong) ?? []
  complain(complaint, about, look)
  return !complaint
}
