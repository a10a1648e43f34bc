import { useRecord } from '@/kit/page/useRecord'
import { onShow } from '@/runtime/lifecycle'
import { usePage } from '@/runtime/usePage'
import { useMonth } from '@/utils/today'

/** A record for each month. When one fails to load, the former stays, and so does its month. */
export function useMonthRecord<Data>(
  ask: (month: string) => Promise<Data>,
  failed: (error: unknown) => string,
) {
  const month = useMonth()
  const record = useRecord(
    async () => {
      const asked = month.value
      return { month: asked, content: await ask(asked) }
    },
    {
      failed(error) {
        month.value = record.data?.month ?? month.value
        return failed(error)
      },
    },
  )
  onShow(record.refresh)
  const { loading } = usePage()

  const turnTo = (wanted: string) =>
    loading('加载中', async () => {
      if (record.status === 'loading') await record.retry()
      month.value = wanted
      await record.refresh()
    })
  return { month, record, turnTo }
}
