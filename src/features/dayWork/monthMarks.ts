import { computed, reactive, ref, watch } from 'vue'
import { useRecord } from '@/kit/page/useRecord'
import { dayText } from '@/utils/dates'

/**
 * Returns the marks of a `MonthCalendar`, for the month that it shows: that of the chosen day, or the one that the user has
 * turned to. `ask` returns the marked days of a day's month.
 */
export function useMonthMarks(
  chosen: () => string,
  ask: (day: string) => Promise<[day: string, mark: string][]>,
  failed?: string,
) {
  const shown = ref(chosen())
  watch(chosen, day => (shown.value = day))
  const record = useRecord(async () => Object.fromEntries(await ask(shown.value)), {
    failed,
    watch: () => shown.value.slice(0, 'YYYY-MM'.length),
  })
  return reactive({
    marks: computed(() => record.data ?? {}),
    refresh: record.refresh,
    turn: ({ year, month }: { year: number; month: number }) =>
      void (shown.value = dayText(new Date(year, month - 1))),
  })
}
