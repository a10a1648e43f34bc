import { computed } from 'vue'
import { oneByOne } from '@/api/dictionary'
import { contactStates, getDict, overTimeFlags, type Contact } from '@/api/svcdesk/exclusive'
import type { Tone } from '@/runtime/pages'
import { useDictionary } from '@/services/dictionaries'
import { codes } from '@/utils/codes'

const tones: Record<number, Tone> = {
  [contactStates.waiting]: 'red',
  [contactStates.called]: 'red',
  [contactStates.done]: 'green',
  [contactStates.dropped]: 'amber',
}

const source = oneByOne(async type =>
  (await getDict({ type })).map(({ typeValue, typeName }) => ({
    dicCode: typeValue,
    dicValue: typeName,
  })),
)

/** The states of return visits and service records, as the server names them. */
export function useContactStates() {
  const entries = useDictionary(source, 'visit_status')
  return computed(() =>
    codes(
      entries.value.map(
        ({ dicCode, dicValue }) => [Number(dicCode), dicValue, tones[Number(dicCode)] ?? 'grey'] as const,
      ),
    ),
  )
}

/** Whether a customer is called in time, as a list shows it. */
export function timeliness({ overTimeFlag, overTime = '' }: Pick<Contact, 'overTimeFlag' | 'overTime'>) {
  if (overTimeFlag === overTimeFlags.inTime) return { text: '未超时', color: 'var(--van-text-color-2)' }
  if (overTimeFlag === overTimeFlags.soonOverdue)
    return { text: `${overTime}后将超时`, color: 'var(--amber)' }
  return { text: `已超时${overTime}`, color: 'var(--red)' }
}
