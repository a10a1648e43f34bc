import { stationSource } from '@/api/dictionary'
import { DICT_TYPE, orderStatus } from '@/api/serviceStation/borrowOrder'
import { useRecord } from '@/kit/page/useRecord'
import type { Tone } from '@/runtime/pages'
import { loadDictionaries } from '@/services/dictionaries'
import { dictText } from '@/utils/dictionary'

const tones: Record<number, Tone> = {
  [orderStatus.inApproval]: 'amber',
  [orderStatus.rejected]: 'red',
  [orderStatus.lent]: 'blue',
  [orderStatus.settled]: 'green',
}

/** A dictionary of borrowing. It has no entries while it loads. */
export function useBorrowDict(key: keyof typeof DICT_TYPE) {
  const type = DICT_TYPE[key]
  const loaded = useRecord(() => loadDictionaries(stationSource, [type]), {
    failed: error => console.error(`加载字典失败[${type}]:`, error),
  })
  const entries = () => loaded.data?.[type] ?? []
  const text = (code: unknown) => dictText(code, entries())
  return {
    entries,
    text,
    tag: (code: number, unknown = '') => ({ text: text(code) || unknown, tone: tones[code] ?? 'grey' }),
    /** The entries to choose from, after "全部" with the value 0. */
    options: () => [
      { name: '全部', value: 0 },
      ...entries().map(({ dicCode, dicValue }) => ({ name: dicValue, value: Number(dicCode) })),
    ],
  }
}

export const statusListOf = (option?: number) => (option ? [option] : [])
