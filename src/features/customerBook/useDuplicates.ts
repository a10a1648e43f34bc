import { reactive } from 'vue'
import type { MergeCandidate } from '@/api/customerBook'
import { usePage } from '@/runtime/usePage'
import type { CustomerForm } from './customerForm'
import type { MergeChoice } from './customerRequest'
import type { Market } from './market'

/** Finds customers with the same phone numbers before a save. */
export function useDuplicates({ api }: Pick<Market, 'api'>, form: CustomerForm) {
  const { loading } = usePage()

  /** The state of the merge popup: the duplicates, and the function that takes the user's choice. */
  const merge = reactive({
    candidates: [] as MergeCandidate[],
    decide: (_choice: MergeChoice | undefined) => {},
  })

  /** Asks whether to merge the customer with a duplicate. Returns nothing if the save ends. */
  async function handleCanMergeCustomer(): Promise<MergeChoice | undefined> {
    const contacts = form.params.contactInfos.map(one => ({ ...one, customerId: form.customId }))
    const answer = await loading('加载中', () => api.canMergeCustomer(contacts))
    merge.candidates = answer?.data ?? []
    const choice = merge.candidates.length
      ? await new Promise<MergeChoice | undefined>(resolve => (merge.decide = resolve))
      : {}
    merge.candidates = []
    return choice
  }

  return { merge, handleCanMergeCustomer }
}
