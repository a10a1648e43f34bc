import { pick } from 'es-toolkit'
import { computed, reactive } from 'vue'
import type { EarlierCustomer } from '@/api/earlierCustomers'
import { messageOf } from '@/api/operation'
import { useMarket } from '@/features/customerBook/market'
import { useRecord } from '@/kit/page/useRecord'
import { toast } from '@/runtime/feedback'

/** Returns where a customer stands in the sales stages, and what has been done in each. */
export function useStageWork(id: string | undefined, customer: () => EarlierCustomer | undefined) {
  const { api } = useMarket()
  const options = { failed: '网络超时' }

  /** How long the customer has been in his stage, and how many tasks it has. */
  const statistics = useRecord(() => id && api.stageStatistics({ id }), options)
  /** The numbers of his visits, intentions and orders. */
  const counts = useRecord(() => id && api.workStatisticsData({ id }), options)
  /** All stages, with their tasks and those that are done. */
  const table = useRecord(async () => {
    if (!id) return
    const [completions, stages] = await Promise.all([
      api.workCompletions({ customerId: id }),
      api.customerWorkItem({ customerId: id }),
    ])
    return stages.map(stage => {
      const workItems = stage.workItems.map(item => {
        const completion = completions.find(one => one.workItemId === item.id)
        return { ...item, isChecked: Boolean(completion), completeDate: completion?.createTime ?? '' }
      })
      return { ...stage, workItems, doneCount: workItems.filter(one => one.isChecked).length }
    })
  }, options)

  const refresh = () => Promise.all([statistics, counts, table].map(one => one.refresh()))

  /** Takes only the stage's fields, so that what is being typed into the record stays. */
  async function takeStage() {
    try {
      const loaded = await api.getCustomerDetail({ id: id! })
      Object.assign(customer()!, pick(loaded, ['stageSort', 'workFinish', 'workFinishTime']))
    } catch (error) {
      toast(messageOf(error, '网络超时'))
    }
  }

  return reactive({
    statistics,
    counts,
    table,
    /** The position of the current stage. */
    current: computed(() => Math.max((customer()?.stageSort ?? 0) - 1, 0)),
    refresh,
    refreshStage: () => Promise.all([takeStage(), refresh()]),
  })
}

export type StageWork = ReturnType<typeof useStageWork>
export type Stage = NonNullable<StageWork['table']['data']>[number]
