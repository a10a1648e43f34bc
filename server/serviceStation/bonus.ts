/*
 * Keeps the bonuses that organisations earn on sales of parts, and answers parts managers with
 * sums and a list. A bonus is worked out once, in `bonusOn`, and stored with the month of its
 * sale; the demo rows and `addBonus` both go through it. Both operations read through `ours`,
 * which turns a `nextMonth` bonus of a past month into `paidOut`. That status thus follows the
 * clock at the time of reading, and the stored row stays as it was.
 */
import dayjs from 'dayjs'
import { sumBy } from 'es-toolkit'
import * as api from '@/api/serviceStation/bonus'
import { partsManagers } from '@/api/serviceStation/partStation'
import { busiTypes } from '@/api/serviceStation/payment'
import type { CodeOf } from '@/utils/codes'
import { round } from '@/utils/money'
import { now } from '@server/core/clock'
import { collection } from '@server/core/database'
import { pageOf } from '@server/core/lists'
import { orderNumber } from '@server/core/orderNumbers'
import { visible } from '@server/core/records'
import { refuseUnless } from '@server/core/refusal'
import { serve, type Call } from '@server/core/serve'
import { toCents, toYuan } from './cents'
import { paymentOrders } from './payment'
import { demoStations } from './serviceOrder/cast'

interface Sale {
  orgId: number
  orderNo: string
  busiTypeName: string
  cents: number
}

interface Bonus extends Sale {
  status: CodeOf<typeof api.bonusStatuses>
  bonusCents: number
  /** The month of the sale, as "YYYY-MM". */
  month: string
}

const { paidOut, nextMonth, unpaid, toConfirm } = api.bonusStatuses
const bonusPercent = 3
const monthOf = (time: dayjs.ConfigType) => dayjs(time).format('YYYY-MM')

/**
 * The bonus is 3 percent of the sale in whole cents: 12345 cents give 370.35, stored as 370. A
 * negative sale gives a negative bonus, so a refund lowers the sums without touching the row of
 * the sale.
 */
const bonusOn = (sale: Sale, status: Bonus['status'], time: dayjs.ConfigType): Bonus => ({
  ...sale,
  status,
  bonusCents: round((sale.cents * bonusPercent) / 100, 0),
  month: monthOf(time),
})

export const bonuses = collection<Bonus>('partBonuses', () => [
  ...demoStations.flatMap(orgId =>
    Array.from({ length: 48 }, (_, index) => {
      // Three rows a month, the oldest first: index 0 lies 15 months back, and indexes 45 to 47
      // fall in the current month.
      const monthsAgo = Math.floor((47 - index) / 3)
      const day = dayjs(now()).subtract(monthsAgo, 'month').date(1)
      // The latest three months get one bonus of each of these statuses. Older ones are stored as
      // `nextMonth`, which `ours` shows as paid out.
      const status = monthsAgo < 3 ? ([nextMonth, unpaid, toConfirm] as const)[index % 3] : nextMonth
      const sale = {
        orgId,
        orderNo: orderNumber('XS', day),
        busiTypeName: index % 4 ? '终端销售' : '合同销售',
        cents: toCents(1800 + ((index * 37 + orgId * 11) % 90) * 85),
      }
      return bonusOn(sale, status, day)
    }),
  ),
  // Bonuses for the demo sales that are paid from the start. All others get theirs when they are paid.
  ...paymentOrders
    .demo(one => one.busiType === busiTypes.sale && one.payTime === one.createTime && one.cents > 0)
    .map(({ orgId, linkBusiNo: orderNo, cents, createTime }) =>
      bonusOn({ orgId, orderNo, busiTypeName: '终端销售', cents }, nextMonth, createTime),
    ),
])

/** Adds the bonus for a paid sale of parts, or with negative cents takes it back for a refund. */
export const addBonus = (sale: Sale) => bonuses.insert(bonusOn(sale, nextMonth, now()))

const visibleTo = visible(bonuses, '提奖记录', (bonus, { org }) => bonus.orgId === org.id)

/** The bonuses that the caller may see. Those of a month are paid out in the next one. */
const ours = (call: Call) =>
  visibleTo(call)
    .all()
    .map(one => (one.status === nextMonth && one.month < monthOf(now()) ? { ...one, status: paidOut } : one))

serve(api.getPartBonusStatistics, partsManagers, ({ commitMonthStart, commitMonthEnd }, call) => {
  // Both bounds are required, as six digits in the order year, month. The comparison of texts
  // below relies on that form.
  refuseUnless(/^\d{6}$/.test(commitMonthStart) && /^\d{6}$/.test(commitMonthEnd), '请选择时间')
  // Without its hyphen the month has the same six digits as the bounds, so comparing the texts
  // compares the months. Both bounds are included.
  const found = ours(call).filter(({ month }) => {
    const digits = month.replace('-', '')
    return digits >= commitMonthStart && digits <= commitMonthEnd
  })
  // Adds up cents and converts the sum once, so that no rounding piles up from row to row.
  const earned = (...statuses: number[]) =>
    toYuan(sumBy(found, one => (statuses.includes(one.status) ? one.bonusCents : 0)))
  // Unlike `earned`, this sums the sales themselves and not the bonuses on them.
  const sold = (matches: (bonus: Bonus) => boolean) => toYuan(sumBy(found.filter(matches), one => one.cents))
  const isCurrent = ({ month }: Bonus) => month === monthOf(now())
  return {
    waitConfirmAmount: earned(unpaid, toConfirm),
    nextMonthBonus: earned(nextMonth),
    totalPaidBonus: earned(paidOut),
    currMonthSale: sold(isCurrent),
    currMonthCustomerBack: sold(one => isCurrent(one) && one.status !== unpaid),
    otherMonthSale: sold(one => !isCurrent(one)),
    otherMonthCustomerBack: sold(one => !isCurrent(one) && one.status !== unpaid),
  }
})

// The status filter runs on what `ours` returns, so asking for `paidOut` works although `bonusOn`
// is not called with it here. The month of payment is the one after the sale, and a sale in
// December rolls over into January.
serve(api.getPartBonusList, partsManagers, ({ dsQueryType, ...page }, call) =>
  pageOf(
    ours(call)
      .filter(({ status }) => !dsQueryType || status === dsQueryType)
      .toReversed(),
    page,
    ({ id, orderNo, busiTypeName, status, cents, bonusCents, month }) => ({
      id,
      orderNo,
      busiTypeName,
      bonusStatusStr: api.bonusStatusNames.text(status),
      orderAmount: toYuan(cents),
      bonusAmount: toYuan(bonusCents),
      payMonth:
        status === paidOut || status === nextMonth ? monthOf(dayjs(month).add(1, 'month')) : undefined,
      customerPayMonth: status === unpaid ? undefined : month,
    }),
  ),
)
