import { computed } from 'vue'
import { contactStates, getDict, overTimeFlags, type Contact } from '@/api/svcdesk/exclusive'
import { timedOut } from '@/areas/svcdesk/components/dict'
import { useRecord } from '@/kit/page/useRecord'
import type { Tone } from '@/runtime/pages'
import { codes } from '@/utils/codes'

const tones: Record<number, Tone> = {
  [contactStates.waiting]: 'red',
  [contactStates.called]: 'red',
  [contactStates.done]: 'green',
  [contactStates.dropped]: 'amber',
}

/** The states of return visits and service records, as the server names them. */
export function useContactStates() {
  const entries = useRecord(() => getDict({ type: 'visit_status' }), { failed: timedOut })
  return computed(() =>
    codes(
      (entries.data ?? []).map(
        ({ typeValue, typeName }) =>
          [Number(typeValue), typeName, tones[Number(typeValue)] ?? 'grey'] as const,
      ),
    ),
  )
}

/** How a list says whether a customer is called in time. */
export function timeliness({ overTimeFlag, overTime }: Pick<Contact, 'overTimeFlag' | 'overTime'>) {
  if (overTimeFlag === overTimeFlags.inTime) return { text: '未超时', color: 'var(--van-text-color-2)' }
  if (overTimeFlag === overTimeFlags.soonOverdue)
    return { text: `${overTime}后将超时`, color: 'var(--amber)' }
  return { text: `已超时${overTime}`, color: 'var(--red)' }
}
