import {
  operateLicenses,
  type AttachmentRecord,
  type BeidouBooking,
  type BeidouVinBooking,
  type InsuranceBooking,
  type RegistrationSubmission,
  type TaskVin,
} from '@/api/marketing/insurance'
import { awaitsApproval, flowStates } from '@/api/workflow/auditFlow'
import { dashed } from '@/areas/marketing/crm/components/facts'
import type { Tone } from '@/runtime/pages'
import { shortTime } from '@/utils/dates'

/** The lines of a card by their labels: a text, or links to files. `false` leaves a line out. */
type Lines = Record<string, string | false | undefined | AttachmentRecord[]>

const getTruckVinStr = (vins: TaskVin[] = []) => vins.map(one => one.truckVin).join()

export const policyLines = (booking: InsuranceBooking): Lines => ({
  车架号: getTruckVinStr(booking.vins),
  保险公司名称: booking.insuranceName,
  保险生效时间: booking.insuranceStartDate,
  保险生效地点: [booking.provinceName, booking.cityName].join(''),
  交强险保单图片: booking.attachments,
})

export const groupLines = (booking: BeidouBooking): Lines => ({
  车架号: getTruckVinStr(booking.vins),
  车牌号: booking.carNumber,
  行驶证图片: booking.driverAttachments,
  北斗入网时间: booking.bdsStartDate,
  北斗入网图片: booking.bdsAttachments,
})

/** For a single truck, the server sends files without names. */
const namedByAddress = (files: AttachmentRecord[] = []) =>
  files.map(({ url }) => ({ url, fileName: url.slice(url.lastIndexOf('/') + 1) }))

export const truckLines = (booking: BeidouVinBooking): Lines => ({
  车架号: booking.vin,
  是否办理运营证:
    booking.operateLicense != null && (booking.operateLicense === operateLicenses.yes ? '是' : '否'),
  车牌号: booking.carNumber,
  运输证图片: namedByAddress(booking.bdsAttachments),
  行驶证图片: namedByAddress(booking.driverAttachments),
  北斗入网时间: booking.bdsStartDate,
})

const tones: Record<number, Tone> = {
  [flowStates.passed]: 'blue',
  [flowStates.rejected]: 'red',
  [-3]: 'red',
  0: 'amber',
  [flowStates.submitted]: 'amber',
  [flowStates.underWay]: 'amber',
}

/** A submission as `SubmissionCards` shows it. */
export function cardOf<Booking>(
  submission: RegistrationSubmission<Booking>,
  linesOf: (booking: Booking) => Lines,
  { timesWaiting = false } = {},
) {
  const { auditStatus, flowAuditTime, notOperateLicenseReason, rejectedReason } = submission
  return {
    title: `提交时间：${shortTime(submission.commitTime) || '-'}`,
    isWaiting: awaitsApproval(auditStatus),
    state: { text: submission.auditStatusName, tone: tones[auditStatus] ?? 'grey' },
    facts: dashed({
      [`审批${auditStatus === flowStates.passed ? '通过' : '驳回'}时间`]:
        (timesWaiting || auditStatus !== flowStates.submitted) && flowAuditTime,
      当前审批人: submission.currentAuditUserName,
      驳回原因: rejectedReason || false,
      不办理原因: notOperateLicenseReason || false,
    }),
    bookings: submission.bookings.map(one =>
      Object.entries(linesOf(one)).filter(([, value]) => value !== false),
    ),
  }
}
