import type { CustomerSource, EarlierForm } from '@/api/earlierCustomers'
import { useMarket } from '@/features/customerBook/market'
import { onResults, type Results } from '@/features/customerBook/results'
import { usePage } from '@/runtime/usePage'
import { isActivity } from './fields'

/** Returns the source for which an activity was chosen, if it is still there. */
type SourceOf = (sources: CustomerSource[], choice: Results['activeData']) => CustomerSource | undefined

/** The last source, while it lacks an activity. */
export const lastUnfilled: SourceOf = sources =>
  sources.slice(-1).find(one => isActivity(one) && !one.activityName)

/** The source at the position with which the list of activities was opened. */
export const atItsPosition: SourceOf = (sources, { activeIndex }) =>
  Number.isInteger(activeIndex) ? sources[activeIndex] : undefined

/** Takes the activities and labels that other pages choose for a customer, once he is being edited. */
export function usePickers(customer: () => EarlierForm | undefined, sourceOf: SourceOf) {
  const { open } = usePage()
  const { root } = useMarket()
  /** Only the international market has such pages beside the sales company's. */
  const pickerRoot = root === '/gcustomer' ? root : ('/marketing/crm' as const)

  onResults(
    {
      activeData: choice =>
        Object.assign(sourceOf(customer()!.sources, choice) ?? {}, {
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
    /** Opens the activities. `urlType` is the position of the source row, or "creat" for a new customer. */
    chooseActivity: (urlType: string | number) => open(`${pickerRoot}/activity/index`, { urlType }),
  }
}
