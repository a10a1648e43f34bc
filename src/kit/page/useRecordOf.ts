import type { Ref } from 'vue'
import { messageOf } from '@/api/operation'
import { t } from '@/locale'
import { onShow } from '@/runtime/lifecycle'
import { usePage } from '@/runtime/usePage'
import { useRecord } from './useRecord'

/**
 * The record of a choice, such as a month. What is shown stays, with its choice, until that of another one is there, and
 * also where that fails.
 *
 *     const month = useMonth()
 *     const { record, turnTo } = useRecordOf(month, asked => getPortrait({ month: asked }))
 */
export function useRecordOf<Choice, Data>(
  shown: Ref<Choice>,
  ask: (choice: Choice) => Promise<Data>,
  {
    failed = error => messageOf(error, t('record.failure')),
    loaded,
  }: { failed?: (error: unknown) => string; loaded?: (data: Data) => void } = {},
) {
  /** On its way, also while the page loads again. */
  let wanted: { choice: Choice } | undefined
  const record = useRecord(() => ask(wanted ? wanted.choice : shown.value), {
    loaded(data) {
      if (wanted) shown.value = wanted.choice
      wanted = undefined
      loaded?.(data)
    },
    failed(error) {
      wanted = undefined
      return failed(error)
    },
  })
  onShow(record.refresh)

  const { loading } = usePage()
  const turnTo = (choice: Choice) =>
    loading('加载中', async () => {
      if (record.status === 'loading') await record.retry() // else the answer would count for this one
      wanted = { choice }
      await record.refresh()
    })
  return { record, turnTo }
}
