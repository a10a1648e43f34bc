import type { CustomerSource, EarlierForm } from '@/api/earlierCustomers'
import { useMarket } from '@/features/customerBook/market'
import { onResults, type Results } from '@/features/customerBook/results'
import { usePage } from '@/runtime/usePage'
import { isActivity } from './fields'

/** Finds the source that a chosen activity is for, if any waits for it. */
type Receiver = (sources: CustomerSource[], choice: Results['activeData']) => CustomerSource | undefined

export const lastUnfilled: Receiver = sources =>
  sources.slice(-1).find(one => isActivity(one) && !one.activityName)

/** `activeIndex` is null if the list of activities was opened without a position. */
export const atItsPosition: Receiver = (sources, { activeIndex }) =>
  Number.isInteger(activeIndex) ? sources[activeIndex] : undefined

/** Takes the activities and labels that other pages choose for a customer, once he is being edited. */
export function usePickers(customer: () => EarlierForm | undefined, receiver: Receiver) {
  const { open } = usePage()
  const { root } = useMarket()
  /** Only the international market has such pages beside the sales company's. */
  const pickerRoot = root === '/gcustomer' ? root : ('/marketing/crm' as const)

  onResults(
    {
      activeData: choice =>
        Object.assign(receiver(customer()!.sources, choice) ?? {}, {
          bizId: choice.id,
          activityName: choice.name,
          acitivityOrgName: choice.orgName,
          acitivityType: choice.type,
          acitivityStartTime: choice.startTime,
        }),
      customerExistenceIdArr: labels => Object.assign(customer()!, { labels }),
    },
    {
      get status() {
        return customer() ? 'ready' : 'loading'
      },
    },
  )

  return {
    pickerRoot,
    chooseActivity: (urlType: string | number) => open(`${pickerRoot}/activity/index`, { urlType }),
  }
}
