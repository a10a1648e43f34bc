import dayjs from 'dayjs'
import { omit, pick, sortBy, sumBy } from 'es-toolkit'
import { salesForce } from '@/api/audience'
import {
  beidouStatuses,
  getLostOrderBdCandidates,
  getLostOrderBdDetail,
  getLostOrderBdList,
  lostOrderStatuses,
  mostLostOrderPictures,
  queryRelateAudit,
  queryTransferAudit,
  relateLostOrderAudit,
  relationChecks,
  reportLostOrderAudit,
  transferBdAudit,
  type BeidouLostOrder,
} from '@/api/marketing/lostOrders'
import { pictureLimitText, type VisitPhoto } from '@/api/uploads'
import { approvalKind, approvals } from '@server/core/approvals'
import { cast } from '@server/core/cast'
import { collection, type Stored } from '@server/core/database'
import { pageOf } from '@server/core/lists'
import { visible } from '@server/core/records'
import { refuseUnless, refuseWrong } from '@server/core/refusal'
import { serve, type Call } from '@server/core/serve'
import { staffMember } from '@server/marketing/customerBook/staff'
import { demoCustomersOf, demoDay } from '@server/marketing/demoWork'
import { salesMarket } from '@server/marketing/salesCustomers'
import { managersOf } from '@server/marketing/salesOrganisation'
import { sentBackBy, todosAbout } from '@server/office/todos'
import { auditDetailOf } from './approvalLog'
import { demoBeidouRecord, yearOfBeidouRecords } from './demoBeidou'
import type { BeidouRecord } from './kinds'
import { isInPeriod, lostOrderRecordOf, lostOrders, ownLostOrders, linkedTrucks } from './lostOrders'

export const recordStatuses = { ...beidouStatuses, relating: 1, transferring: 3, explaining: 4, explained: 5 }
const { open, relating, related, transferring, explaining, explained } = recordStatuses
const statusNames = {
  [open]: '未关联',
  [relating]: '关联审批中',
  [related]: '已关联',
  [transferring]: '转派审批中',
  [explaining]: '原因审批中',
  [explained]: '已说明原因',
}

export const beidouRecords = collection<BeidouRecord>('beidouLostOrders', () => {
  const companies = demoCustomersOf(cast.salesperson).filter(one => one.companyId)
  const [report] = lostOrders.demo(
    one => one.creatorId === cast.salesperson.memberId && one.auditStatus === lostOrderStatuses.passed,
  )
  const ofChen = [3, 6, 2, 4].map((total, index) => {
    const isRelated = index === 3 && report
    const customer = (isRelated && salesMarket.customers.get(report.customerId)) || companies[index * 3]
    return {
      ...demoBeidouRecord(index, customer),
      memberId: cast.salesperson.memberId,
      company: customer.name,
      enterDate: demoDay(3 + index * 4),
      enterprise: ['宏途', '远征', '长驰'][index % 3],
      total,
      ...(isRelated && { status: related, lostId: report.id }),
    }
  })
  return [...ofChen, ...yearOfBeidouRecords()]
})

const ownRecords = visible(
  beidouRecords,
  '北斗数据',
  ({ memberId }, { member }) => memberId === member.id,
  ({ id }) =>
    [transfers, associations, explanations]
      .flatMap(kind => kind.all())
      .filter(one => one.data.recordId === id)
      .map(one => one.id),
)

const pageOfRecord = (id: number) => `/marketing/crm/visit/lostOrders/detail?type=bd&id=${id}`

todosAbout(beidouRecords, (records, member) =>
  records
    .filter(one => one.status === open && one.memberId === member.id)
    .map(({ id, company, enterprise, total, enterDate }) => ({
      bizNo: `BD${id}`,
      bizTypeDesc: '北斗丢单',
      title: `${company}新增${enterprise}车辆${total}台，待关联或说明`,
      appUrl: `/marketing/crm/visit/lostOrders/index?beidouMonth=${enterDate.slice(0, 7)}`,
      submitted: enterDate,
      due: dayjs(enterDate).add(30, 'day'),
      sentBack: sentBackBy(approvals.where('appUrl', pageOfRecord(id)).at(-1)),
    })),
)

interface Request {
  recordId: number
  /** The fields of the record that change when the request passes. */
  becomes: Partial<BeidouRecord>
  reason?: string
  attachments?: VisitPhoto[]
}

/** Declares a kind of request about an open record, which has this status while it waits. */
function recordRequests(kind: string, status: number) {
  const reopen = ({ data }: { data: Request }) => void beidouRecords.update(data.recordId, { status: open })
  const { start } = approvalKind<Request>(kind, {
    passed: ({ data: { recordId, becomes } }) => void beidouRecords.update(recordId, becomes),
    rejected: reopen,
    withdrawn: reopen,
  })
  return {
    start(record: Stored<BeidouRecord>, data: Omit<Request, 'recordId'>, { member }: Call) {
      refuseUnless(record.status === open, '该数据已在审批中或已处理')
      beidouRecords.update(record.id, { status })
      const steps = { 经理审批: managersOf(member.id) }
      start({
        title: `${kind}：${record.company}`,
        applicant: member,
        steps,
        data: { ...data, recordId: record.id },
        appUrl: pageOfRecord(record.id),
      })
    },
    all: () => approvals.all(one => one.kind === kind),
  }
}

const transfers = recordRequests('北斗丢单转派', transferring)
const associations = recordRequests('北斗丢单关联', relating)
const explanations = recordRequests('北斗丢单未报备说明', explaining)

/** The approvals of a record. The applicant's reason stands beside the submission. */
const flowsOf = (kinds: (typeof transfers)[], { id }: Stored<BeidouRecord>) =>
  sortBy(
    kinds.flatMap(kind => kind.all()).filter(one => one.data.recordId === id),
    ['id'],
  ).map(one => {
    const [submission, ...later] = one.log
    const log = [{ ...submission, comment: one.data.reason ?? '' }, ...later]
    return { auditDetailDto: auditDetailOf({ ...one, log }), attachments: one.data.attachments }
  })

const waitingAssociations = () => associations.all().filter(one => one.state === 'waiting')

/** The number of a report's trucks to which records are linked, also by associations that still wait. */
function linkedTrucksOf(lostId: number) {
  const waiting = waitingAssociations().filter(one => one.data.becomes.lostId === lostId)
  const using = beidouRecords.all(
    one => one.lostId === lostId || waiting.some(({ data }) => data.recordId === one.id),
  )
  return sumBy(using, one => one.total)
}

linkedTrucks.of = linkedTrucksOf

/** The passed reports of the months around this day, with the trucks to which no record is linked yet. */
const candidatesFor = (enterDate: string, call: Call) =>
  ownLostOrders(call)
    .all(
      one =>
        one.auditStatus === lostOrderStatuses.passed &&
        Math.abs(dayjs(enterDate).diff(one.lostTime, 'month')) < 6,
    )
    .map(one => ({ ...lostOrderRecordOf(one), quantity: Number(one.quantity) - linkedTrucksOf(one.id) }))
    .filter(one => one.quantity > 0)

function beidouRow(record: Stored<BeidouRecord>): BeidouLostOrder {
  const asked = waitingAssociations().find(({ data }) => data.recordId === record.id)
  const stored = lostOrders.get(record.lostId ?? asked?.data.becomes.lostId)
  const report = stored && lostOrderRecordOf(stored)
  return {
    ...omit(record, ['memberId']),
    lostId: stored?.id,
    ...(report &&
      pick(report, ['customerName', 'brand', 'quantity', 'lostOrderType', 'lostTime', 'createTime'])),
    statusName: statusNames[record.status],
    customerLostOrderInfoResp: report,
  }
}

serve(getLostOrderBdList, salesForce, ({ related: wanted = '', ...query }, call) => {
  /** The filter sends the code `related` for related records, and any other code for all others. */
  const isWanted = ({ status }: BeidouRecord) =>
    wanted === '' || (status === related) === (Number(wanted) === related)
  return pageOf(
    ownRecords(call).all(one => isWanted(one) && isInPeriod(one.enterDate, query)),
    query,
    beidouRow,
  )
})
serve(getLostOrderBdDetail, salesForce, ({ id }, call) => beidouRow(ownRecords.readableBy(call).need(id)))
serve(getLostOrderBdCandidates, salesForce, ({ enterDate }, call) => candidatesFor(enterDate, call))

serve(queryTransferAudit, salesForce, ({ beidouId }, call) =>
  flowsOf(
    [transfers],
    ownRecords.readableBy(call).need(beidouRecords.where('beidouId', String(beidouId)).at(0)?.id),
  ),
)
serve(queryRelateAudit, salesForce, ({ id }, call) =>
  flowsOf([associations, explanations], ownRecords.readableBy(call).need(id)),
)

serve(transferBdAudit, salesForce, ({ id, accountId }, call) => {
  const record = ownRecords(call).need(id)
  const { id: memberId } = staffMember(salesMarket.staff, accountId)
  refuseUnless(memberId !== call.member.id, '不能转派给自己')
  transfers.start(record, { becomes: { memberId, status: open } }, call)
})

serve(relateLostOrderAudit, salesForce, ({ id, lostId, reason, attachments }, call) => {
  const record = ownRecords(call).need(id)
  const report = candidatesFor(record.enterDate, call).find(one => one.id === Number(lostId))
  refuseWrong(relationChecks(reason))
  refuseUnless(attachments.length <= mostLostOrderPictures, pictureLimitText(mostLostOrderPictures))
  refuseUnless(report && report.quantity >= record.total, '该丢单报备的可关联数量不足')
  associations.start(record, { becomes: { lostId: report.id, status: related }, reason, attachments }, call)
})

serve(reportLostOrderAudit, salesForce, ({ id, reason }, call) => {
  refuseUnless(reason.trim(), '请报备填写原因')
  explanations.start(ownRecords(call).need(id), { becomes: { status: explained }, reason }, call)
})
