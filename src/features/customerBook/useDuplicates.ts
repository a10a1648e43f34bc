import { reactive } from 'vue'
import type { MergeCandidate } from '@/api/customerBook'
import { usePage } from '@/runtime/usePage'
import type { CustomerForm } from './customerForm'
import type { Ready } from './customerRequest'
import type { Market } from './market'

/** Before a save: whether the customer is one that the book has already, under the same numbers. */
export function useDuplicates({ api }: Pick<Market, 'api'>, form: CustomerForm) {
  const { loading } = usePage()

  /** Those that the user decides about, and what the merge popup calls with the choice. */
  const merge = reactive({
    candidates: [] as MergeCandidate[],
    decide: (_choice: Ready | undefined) => {},
  })

  /** Asks whether to merge the customer with one that has the same contacts. Nothing: the save ends. */
  async function handleCanMergeCustomer(): Promise<Ready | undefined> {
    const contacts = form.params.contactInfos.map(one => ({ ...one, customerId: form.customId }))
    const answer = await loading('加载中', () => api.canMergeCustomer(contacts))
    merge.candidates = answer?.data ?? []
    const choice = merge.candidates.length
      ? await new Promise<Ready | undefined>(resolve => (merge.decide = resolve))
      : {}
    merge.candidates = []
    return choice
  }

  return { merge, handleCanMergeCustomer }
}
