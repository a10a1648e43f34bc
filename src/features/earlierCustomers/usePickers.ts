import type { CustomerSource, EarlierForm } from '@/api/earlierCustomers'
import { useMarket } from '@/features/customerBook/market'
import { onResults, results, type Results } from '@/features/customerBook/results'
import { onShow, onUnload } from '@/runtime/lifecycle'
import { usePage } from '@/runtime/usePage'
import { isActivity } from './fields'

/** Finds the source that a chosen activity is for, if any waits for it. */
type Receiver = (sources: CustomerSource[], choice: Results['activeData']) => CustomerSource | undefined

export const lastUnfilled: Receiver = sources =>
  sources.slice(-1).find(one => isActivity(one) && !one.activityName)

/** A list that was opened for no position leaves null there. */
export const atItsPosition: Receiver = (sources, { activeIndex }) =>
  Number.isInteger(activeIndex) ? sources[activeIndex] : undefined

/** The pages that choose a customer's activities and labels. What they have left goes with this page. */
export function usePickers(customer: () => EarlierForm | undefined, receiver: Receiver) {
  const { open } = usePage()
  const { root } = useMarket()
  /** Only the international market has such pages beside the sales company's. */
  const pickerRoot = root === '/gcustomer' ? root : ('/marketing/crm' as const)

  onShow(() => {
    const choice = results.activeData.get()
    const source = choice && receiver(customer()?.sources ?? [], choice)
    if (!source) return
    Object.assign(source, {
      bizId: choice.id,
      activityName: choice.name,
      acitivityOrgName: choice.orgName,
      acitivityType: choice.type,
      acitivityStartTime: choice.startTime,
    })
    results.activeData.remove()
  })
  onUnload(results.activeData.remove)

  onResults({ customerExistenceIdArr: labels => Object.assign(customer() ?? {}, { labels }) })

  return {
    pickerRoot,
    chooseActivity: (urlType: string | number) => open(`${pickerRoot}/activity/index`, { urlType }),
  }
}
