import { watch } from 'vue'
import type { LoadedRecord } from '@/kit/page/useRecord'

/** A page offers another try only for its main load. What has failed beside it is asked for again with that. */
export function retryWith(main: { status: string }, ...beside: LoadedRecord[]) {
  watch(
    () => main.status,
    (_, before) => {
      if (before === 'failed') for (const one of beside) void one.retry()
    },
  )
}
