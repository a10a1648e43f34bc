import dayjs from 'dayjs'
import { computed, reactive, ref } from 'vue'
import { useRecord } from '@/kit/page/useRecord'

/**
 * The marks of a `MonthCalendar`, for the month of the chosen day or the one that the user has turned to. `ask`
 * answers with the marked days of a day's month.
 */
export function useMonthMarks(
  chosen: () => string,
  ask: (day: string) => Promise<[day: string, mark: string][]>,
  failed?: string,
) {
  const turnedTo = ref<string>()
  const record = useRecord(async () => Object.fromEntries(await ask(turnedTo.value ?? chosen())), {
    failed,
    watch: () => turnedTo.value,
  })
  return reactive({
    marks: computed(() => record.data ?? {}),
    refresh: record.refresh,
    turn: ({ year, month }: { year: number; month: number }) =>
      void (turnedTo.value = dayjs(new Date(year, month - 1)).format('YYYY-MM-DD')),
  })
}
