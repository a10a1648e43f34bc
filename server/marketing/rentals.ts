/*
 * Keeps the homes that salespeople rent, with their contracts and receipts as attachments. A
 * member lists his own rentals, newest first, and adds new ones. Whether a rental is in effect
 * isn't stored but worked out when the list is read.
 */
import dayjs from 'dayjs'
import { range } from 'es-toolkit'
import { salesForce } from '@/api/audience'
import * as api from '@/api/marketing/rentHouse'
import { cast } from '@server/core/cast'
import { isDay, now, nowText } from '@server/core/clock'
import { collection } from '@server/core/database'
import { demoPhoto, requireFile } from '@server/core/files'
import { pageOf } from '@server/core/lists'
import { refuseUnless, refuseWrong } from '@server/core/refusal'
import { serve } from '@server/core/serve'
import { hangzhou } from './cast'
import { newestFirst } from './contracts/contracts'

/** The homes that salesmen rent for themselves. Only the latest is in effect. */
const rentals = collection<api.NewRental & { memberId: number; createTime: string }>('rentals', () =>
  range(12).map(nth => {
    // The terms follow one another without a gap: the first began a month ago and runs two more
    // months, the second began four months ago and ended when the first began.
    const start = dayjs(now()).subtract(1 + nth * 3, 'month')
    return {
      memberId: cast.salesperson.memberId,
      ...hangzhou,
      area: '330106',
      areaName: '西湖区',
      address: `文三路${120 + nth * 18}号${1 + (nth % 5)}幢302室`,
      startTime: start.format('YYYY-MM-DD'),
      endTime: start.add(3, 'month').format('YYYY-MM-DD'),
      attachments: ['租赁合同', '租金收据'].map(name => ({ url: demoPhoto(name), fileName: `${name}.jpg` })),
      createTime: start.format('YYYY-MM-DD 19:20:00'),
    }
  }),
)

serve(api.getRentHouseList, salesForce, (page, call) => {
  const own = newestFirst(rentals.all(one => one.memberId === call.member.id))
  return pageOf(own, page, rental => {
    // Both sides are at the start of a day, so a rental that ends today has 0 days left and is
    // still active.
    const daysLeft = dayjs(rental.endTime).diff(dayjs(now()).startOf('day'), 'day')
    // `own[0]` is the newest of the whole list, not of the page, so later pages show no active
    // rental.
    const isActive = rental === own[0] && daysLeft >= 0
    return {
      id: rental.id,
      isActive: Number(isActive),
      fullAddress: rental.provinceName + rental.cityName + rental.areaName + rental.address,
      startTimeFormat: rental.startTime,
      endTimeFormat: rental.endTime,
      remainingDays: isActive ? daysLeft : 0,
      createTimeFormat: rental.createTime,
      attachmentUrl: JSON.stringify(rental.attachments),
    }
  })
})

serve(api.addRentHouse, salesForce, (rental, { member }) => {
  refuseWrong(api.rentalChecks(rental))
  refuseUnless(isDay(rental.startTime), '请选择开始时间')
  // The difference is cut towards zero: today's midnight is less than a day ago and passes, while
  // yesterday's gives -1 and is refused.
  refuseUnless(isDay(rental.endTime) && dayjs(rental.endTime).diff(now(), 'day') >= 0, '到期时间不能早于今天')
  refuseUnless(rental.attachments.length <= api.mostVouchers, `最多上传${api.mostVouchers}张凭证`)
  // The files are checked before the insert, so a refused one leaves no rental behind.
  rental.attachments.forEach(({ url }) => requireFile(url))
  rentals.insert({ ...rental, memberId: member.id, createTime: nowText() })
})
