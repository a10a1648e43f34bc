import { computed, type Ref } from 'vue'
import { messageOf } from '@/api/operation'
import { t } from '@/locale'
import { onShow } from '@/runtime/lifecycle'
import { usePage } from '@/runtime/usePage'
import { useRecord } from './useRecord'

/**
 * The record of a choice, such as a month. When the user chooses another one, the old choice and its record stay visible
 * until the new record has loaded, and also if that fails.
 *
 *     const { record, shown: month, turnTo } = useRecordOf(useMonth(), asked => getPortrait({ month: asked }))
 */
export function useRecordOf<Choice, Data>(
  /** The current choice. If it changes without a tap, such as at midnight, the next load follows it. */
  chosen: Ref<Choice>,
  ask: (choice: Choice) => Promise<Data>,
  { failed = t('record.failure') }: { failed?: string | ((error: unknown) => string) } = {},
) {
  /** The choice that is being loaded. */
  let wanted: { choice: Choice } | undefined
  const record = useRecord(
    async () => {
      const { choice } = wanted ?? { choice: chosen.value }
      return { choice, content: await ask(choice) }
    },
    {
      loaded({ choice }) {
        if (wanted) chosen.value = choice
        wanted = undefined
      },
      failed(error) {
        wanted = undefined
        return messageOf(error, failed)
      },
    },
  )
  onShow(record.refresh)
  const shown = computed(() => (record.data ? record.data.choice : chosen.value))

  const { loading } = usePage()
  const turnTo = (choice: Choice) =>
    loading('加载中', async () => {
      if (record.status === 'loading') await record.retry() // else that load's answer would count for this choice
      wanted = { choice }
      await record.refresh()
    })
  return { record, shown, turnTo }
}
