import { groupBy, range } from 'es-toolkit'
import { getWarnStatisticsData } from '@/api/futureMade/inspectionReport'
import { deliveryStaff } from '@/api/marketing/deliveryOperation'
import { divide } from '@/utils/money'
import { inDays, isDay } from '@server/core/clock'
import { collection } from '@server/core/database'
import { refuseUnless } from '@server/core/refusal'
import { serve } from '@server/core/serve'
import { branches } from '@server/marketing/salesOrganisation'

/** An inspection after a warning from the truck itself. */
interface Inspection {
  day: string
  warning: string
  branch: string
  /** Missing until the truck has been checked. */
  isQualified?: boolean
}

const warnings = ['电池温度异常', '绝缘故障', '胎压异常', '制动片磨损', '电机过热']

const inspections = collection<Inspection>('warningInspections', () => {
  const names = branches().map(one => one.name)
  return range(45).flatMap(age =>
    range(12 + ((age * 7) % 9)).map(nth => ({
      day: inDays(-age),
      warning: warnings[(nth + age) % warnings.length],
      branch: names[nth % names.length],
      isQualified: nth % (age + 3) ? (nth * nth + age) % 7 > 2 : undefined,
    })),
  )
})

const percent = (part: number, whole: number) => `${divide(part * 100, whole, 1)}%`

function countsOf(some: Inspection[]) {
  const [qualified, unQualified, unCheck] = [true, false, undefined].map(
    result => some.filter(one => one.isQualified === result).length,
  )
  const inCheck = qualified + unQualified
  return {
    total: some.length,
    inCheck,
    unCheck,
    qualified,
    unQualified,
    completeRate: percent(inCheck, some.length),
  }
}

serve(getWarnStatisticsData, deliveryStaff, ({ currDate }) => {
  refuseUnless(isDay(currDate), '日期格式不正确')
  const ofDay = inspections.all(one => one.day === currDate)
  const countsBy = (field: 'warning' | 'branch') =>
    Object.entries(groupBy(ofDay, one => one[field])).map(([dataDesc, some]) => ({
      dataDesc,
      ...countsOf(some),
    }))
  const all = countsOf(ofDay)
  return {
    ...all,
    // A warning was right if its truck has failed the check.
    successRate: percent(all.unQualified, all.inCheck),
    warnSubTypeList: countsBy('warning'),
    regionList: countsBy('branch'),
  }
})
