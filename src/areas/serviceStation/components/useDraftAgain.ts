import { useLostTry } from '@/kit/form/useLostTry'
import { noteOvertaken } from '@/request/repeats'

/** How an order is only saved after a submission that may have arrived: else the same again would stay in review. */
export function useDraftAgain<Form extends unknown[], Id>(store: (...form: Form) => Promise<Id>) {
  const isSubmissionLost = useLostTry({ path: '/submit' })
  return (...form: Form) => {
    if (isSubmissionLost()) noteOvertaken()
    return store(...form)
  }
}
