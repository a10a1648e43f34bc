/*
 * Supplies the demo data for lost orders: dictionary entries, reports, and the approvals that
 * belong to them. One table of reports feeds both demoLostOrders and addDemoApprovals, which
 * derive the same ids and times from a row's position. The page links built here also serve the
 * reports that users file.
 */
import { customerTypes } from '@/api/customerBook'
import { changeStatuses, lostOrderStatuses } from '@/api/marketing/lostOrders'
import type { Outcome } from '@server/core/approvalFlow'
import { cast, type Actor } from '@server/core/cast'
import { addDemoApprovals } from '@server/core/demoApprovals'
import type { DictionaryTable } from '@server/core/dictionaries'
import { furtherSellers } from '@server/marketing/cast'
import { demoCustomersOf, demoDay, demoRequest } from '@server/marketing/demoWork'
import { salesDictionaries } from '@server/marketing/dictionaries'
import type { LostOrder } from './kinds'

/** A dictionary whose codes are the words themselves. */
const words = (texts: string): DictionaryTable => texts.split(' ').map(text => [text, text])

/**
 * The keys are the first-class reasons, and each list holds the second-class reasons below its
 * key.
 */
const reasons = {
  价格: ['整车价格偏高', '金融方案不占优'],
  产品: ['续航不满足', '自重偏大'],
  服务: ['服务网点不足', '交期过长'],
  其他: ['其他原因'],
}

// Each second-class reason carries its first-class reason as extCode1, which ties the two levels
// together.
salesDictionaries.add({
  brand: words('宏途 远征 长驰 其他'),
  lostOrderType: words('竞争丢单 无信息丢单 主动放弃 非及时性无信息丢单'),
  batteryBrand: words('星澜 启能 其他'),
  salesMode: { 1: '整车销售', 2: '车电分离' },
  lostReasonFirstClass: words(Object.keys(reasons).join(' ')),
  lostReasonSecondClass: Object.entries(reasons).flatMap(([extCode1, texts]) =>
    texts.map((text): [string, string, object] => [text, text, { extCode1 }]),
  ),
})

/**
 * Report, approval and the entry in auditFlowId share one number, firstId plus the row's index:
 * the third row is 842 in all three places.
 */
const firstId = 840
type Report = [by: Actor, daysAgo: number, quantity: number, outcome?: Outcome]
/**
 * A row without an outcome is still waiting. The further sellers' reports thin out into the past:
 * 3, 7, 19 and 39 days ago for the first four, with 2 to 5 trucks.
 */
const reports: Report[] = [
  [cast.salesperson, 20, 12, 'passed'],
  [cast.salesperson, 14, 2, 'passed'],
  [cast.salesperson, 9, 4, 'rejected'],
  [cast.salesperson, 6, 3, 'withdrawn'],
  [cast.salesperson, 2, 5],
  [cast.secondSalesperson, 11, 6, 'passed'],
  ...furtherSellers.map((by, nth): Report => [by, 3 + 4 * nth ** 2, 2 + (nth % 4), 'passed']),
]

export const demoLostOrders = () =>
  reports.map(([by, daysAgo, quantity, outcome], index): LostOrder & { id: number } => {
    // Customers of type V are preferred. If there are none, the index becomes NaN, the lookup
    // gives undefined, and the first customer is taken.
    const all = demoCustomersOf(by)
    const known = all.filter(one => one.type === customerTypes.V)
    return {
      id: firstId + index,
      customerId: (known[index % known.length] ?? all[0]).id,
      creatorId: by.memberId,
      createTime: `${demoDay(daysAgo - 1)} 09:20:00`,
      auditStatus: lostOrderStatuses[outcome ?? 'waiting'],
      auditFlowId: [firstId + index],
      changeStatus: changeStatuses.unchanged,
      salesMode: '整车销售',
      lostOrderType: index % 3 === 1 ? '无信息丢单' : '竞争丢单',
      brand: ['宏途', '远征', '长驰'][index % 3],
      quantity,
      lostReason: '价格',
      lostReasonSecond: reasons.价格[index % 2],
      lostDetail: '对方首付一成，分三年付清，并赠送两座充电桩。',
      reversePlan: '安排试运营，用电耗数据争取下一批订单。',
      lostTime: `${demoDay(daysAgo)} 00:00:00`,
      vehiclePrice: 46.8,
      batteryLevel: 423,
      batteryBrand: '星澜',
      marketingManagerAudit: quantity < 10 ? '' : 1,
      attachments: [],
    }
  })

export const pageOfReport = (id: number, type: 'view' | 'edit' = 'view') =>
  `/marketing/crm/visit/lostOrders/detail?type=${type}&id=${id}`

/** Whoever decides about a report gets its page without the buttons of its author. */
export const linksTo = (id: number) => ({
  appUrl: `${pageOfReport(id)}&showEdit=2`,
  applicantUrl: pageOfReport(id),
})

addDemoApprovals(() =>
  reports.map(([by, daysAgo, quantity, outcome], index) => {
    const id = firstId + index
    // Must stay equal to the createTime of the report in the same row.
    const time = `${demoDay(daysAgo - 1)} 09:20:00`
    const title = `${by.name}的丢单（${quantity}台）`
    // The kind is the name under which lostOrders.ts registers its filings, and reportId is what
    // its handler looks up.
    const request = {
      id,
      kind: '丢单报备',
      title,
      by,
      time,
      data: { reportId: id },
      ...linksTo(id),
    }
    return demoRequest(request, outcome)
  }),
)
