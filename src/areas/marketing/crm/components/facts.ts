import { isEmpty } from '@/utils/form'

/** The facts of a `RecordCard`, with "-" for a missing value. `false` leaves a line out. */
export const dashed = (facts: Record<string, string | number | false | null | undefined>) =>
  Object.fromEntries(
    Object.entries(facts).map(([label, value]) => [
      label,
      value === false ? '' : isEmpty(value) ? '-' : value,
    ]),
  )
