/*
 * Lets station staff apply for a clock-in that they forgot, and enters it once the application is
 * approved. A form is checked against its day or matter, stored as waiting, and sent for approval.
 * The decision comes back through `requests`, which logs it, moves the status and, if it was
 * approved, adds the clock to the record. `approvalId` ties an application to its latest request,
 * and both the right to read it and the to-do after a refusal depend on it.
 */
import { homeStations, serviceReaders } from '@/api/audience'
import { clockOf } from '@/api/clockIn'
import * as api from '@/api/serviceStation/employeeManage'
import { newClock, stepAmong, withClock } from '@server/clockIn/clocks'
import type { Approval } from '@server/core/approvalFlow'
import { approvalKind } from '@server/core/approvals'
import { cast } from '@server/core/cast'
import { inDays, isDay, nowText } from '@server/core/clock'
import { collection, type Stored } from '@server/core/database'
import { stationDictionaries } from '@server/core/dictionaries'
import { demoPhoto } from '@server/core/files'
import { pageOf } from '@server/core/lists'
import { operationLog } from '@server/core/operationLog'
import { nameOf } from '@server/core/people'
import { steps, visible } from '@server/core/records'
import { refuseFuture, refuseOffMap, refuseUnless, refuseWrong } from '@server/core/refusal'
import { serve } from '@server/core/serve'
import { refusalsIn } from '@server/office/todos'
import { demoStaff } from '../myCustomer'
import { clockSteps, days, matters, myDays, myMatters } from './records'

/**
 * `statusDesc` isn't stored: `answerOf` derives it from the status for each answer, so the two
 * can't disagree.
 */
type Application = Omit<api.CompensateCardRecord, 'id' | 'statusDesc'> & {
  memberId: number
  /** The latest request for approval. */
  approvalId?: number
}

const { waiting, approved, rejected, cancelled } = api.makeUpStatus
const statusNames: Record<number, string> = {
  [waiting]: '待审批',
  [approved]: '已通过',
  [rejected]: '已驳回',
  [cancelled]: '已取消',
}

/** Demo applications: everybody has asked for the last step of his two oldest matters. */
export const makeUpClocks = collection<Application>('makeUpClocks', () =>
  demoStaff.flatMap(({ memberId }) =>
    matters
      .demo(one => one.memberId === memberId && one.clocks.length >= 3)
      .slice(8, 10)
      .toReversed()
      .map(({ id, clocks, planEndTime }) => {
        // The status follows from the clocks: approved if this step is there, rejected if it is
        // missing. So the demo data look as a real decision would have left them.
        const { id: signUpConfigId, signUpName } = clockSteps.MATTER[3]
        const compensateDate = planEndTime.slice(0, 10)
        return {
          memberId,
          signUpConfigId,
          signUpName,
          compensateDate,
          signUpType: 'MATTER',
          busiId: id,
          itemName: '客户拜访',
          clockTime: `${compensateDate} 11:45:00`,
          address: '浙江省杭州市西湖区西园路18号',
          additionalAddress: '',
          city: '330106',
          longitude: 120.08,
          latitude: 30.32,
          reason: '客户厂区没有信号，未能打卡',
          picList: [demoPhoto('打卡失败截图')],
          status: clockOf(clocks, signUpConfigId) ? approved : rejected,
          createTime: `${compensateDate} 17:30:00`,
        }
      }),
  ),
)
const mine = visible(
  makeUpClocks,
  '补卡申请',
  (one, { member }) => one.memberId === member.id,
  one => one.approvalId,
)

/**
 * Only a rejected application can go back to waiting. Nothing leads out of approved or cancelled.
 */
const step = steps(makeUpClocks, 'status', {
  resubmit: [[rejected], waiting, '只有被驳回的申请可以修改'],
  pass: [[waiting], approved],
  reject: [[waiting], rejected],
  cancel: [[waiting], cancelled],
})

const log = operationLog(
  'SC_COMPENSATE',
  (id, call) => mine.readableBy(call).need(id),
  () =>
    makeUpClocks
      .all(one => one.status !== waiting)
      .flatMap(({ id: busiId, memberId, status, createTime: operateTime }) => [
        { busiId, operateTime, operatorName: nameOf(memberId), operateContent: '提交申请' },
        {
          busiId,
          operateTime,
          operatorName: cast.supervisor.name,
          operateContent: status === approved ? '审批通过' : '审批驳回',
        },
      ]),
)

/**
 * Whatever isn't `MATTER` counts as a clock-in of the day, here and in `recordsFor`, so the two
 * have to agree.
 */
const stepOf = ({ signUpType, signUpConfigId }: Pick<Application, 'signUpType' | 'signUpConfigId'>) =>
  stepAmong(clockSteps[signUpType === 'MATTER' ? 'MATTER' : 'CALENDAR'], signUpConfigId)

/** The collection with the record in which the clock-in is missing. */
const recordsFor = ({ signUpType }: Application) => (signUpType === 'MATTER' ? matters : days)

/** Enters the clock-in that was applied for, unless it has been made meanwhile. */
function enterClock(application: Application) {
  const records = recordsFor(application)
  const { id, clocks } = records.get(application.busiId)!
  // The clock-in that was really made wins over the one applied for, and the application stays
  // approved.
  if (clockOf(clocks, stepOf(application).id)) return
  const place = {
    ...application,
    area: application.city,
    longitude: Number(application.longitude),
    latitude: Number(application.latitude),
  }
  // The third argument is the time applied for. The clock-in must not get the time of the
  // approval.
  const clock = newClock(stepOf(application), place, application.clockTime)
  // An application has the whole address, but a clock-in only what follows the region.
  const region = clock.districtName || clock.cityName
  // With 西湖区 as the region, 浙江省杭州市西湖区西园路18号 becomes 西园路18号. Joining with the region puts back any
  // later occurrence of it. If the region isn't found or nothing follows it, the whole address
  // stays.
  const address = (region && clock.address.split(region).slice(1).join(region)) || clock.address
  records.update(id, { clocks: withClock(clocks, { ...clock, address }) })
}

/** Logs a decision about an application, and returns the application. */
function logDecision({ data, log: decisions }: Approval<{ id: number }>, content: string) {
  // The decision that led here is the last entry of the approval's log, so there is at least one.
  const last = decisions.at(-1)!
  log(data.id, last, content, { remark: last.comment })
  return makeUpClocks.get(data.id)!
}

const requests = approvalKind<{ id: number }>('补卡申请', {
  // Works from the inside out: log, then status, then clock.
  passed: approval => enterClock(step.pass(logDecision(approval, '审批通过'))),
  rejected: approval => step.reject(logDecision(approval, '审批驳回')),
  withdrawn: approval => step.cancel(logDecision(approval, '撤回申请')),
})

/** Whether no later application asks for the same clock-in. */
const isLatest = ({ id, busiId, signUpConfigId }: Stored<Application>) =>
  makeUpClocks.where('busiId', busiId).findLast(one => one.signUpConfigId === signUpConfigId)?.id === id

/** Refused applications can't be given up, so they are to-dos for a month only. */
refusalsIn(
  makeUpClocks,
  one =>
    one.status === rejected &&
    one.compensateDate > inDays(-31) &&
    isLatest(one) &&
    !clockOf(recordsFor(one).get(one.busiId)!.clocks, stepOf(one).id) &&
    one.approvalId,
  ({ id, signUpType, signUpConfigId, busiId, compensateDate }) =>
    `/serviceStation/employeeManage/attendance/makeUpCard?id=${id}&type=${signUpType}&signUpConfigId=${signUpConfigId}&busiId=${busiId}&date=${compensateDate}`,
)

const answerOf = (application: Stored<Application>) => ({
  ...application,
  statusDesc: statusNames[application.status],
})

serve(api.getCompensateCardList, homeStations, (page, call) =>
  pageOf(mine(call).all().toReversed(), page, answerOf),
)
// Wider than the list, which has only the member's own: approvers have to read what they decide
// on.
serve(api.getCompensateCardDetail, serviceReaders, ({ id }, call) => answerOf(mine.readableBy(call).need(id)))

serve(api.submitCompensateCard, homeStations, ({ id, area, ...form }, call) => {
  const matter = form.signUpType === 'MATTER' ? myMatters(call).need(form.busiId) : undefined
  const record = matter ?? myDays(call).need(form.busiId)
  // Only a day has a `date`. A matter counts from its planned start.
  const start = 'date' in record ? record.date : record.planStartTime
  const { id: signUpConfigId, signUpName } = stepOf(form)
  refuseWrong(api.makeUpFormChecks(form))
  refuseUnless(isDay(form.clockTime), '补卡时间有误')
  refuseOffMap(form.longitude, form.latitude)
  refuseFuture('补卡时间', form.clockTime)
  // The date applied for has to be the one on which the record starts, but the time may fall into
  // the next morning. For a day of 2026-12-16, 03:30 has to be sent as 2026-12-17 03:30:00, with
  // `compensateDate` still the 16th.
  refuseUnless(
    form.compensateDate === start.slice(0, 10) &&
      form.clockTime === api.momentOf(start, form.clockTime.slice(11)),
    '补卡时间不在补卡日期内',
  )
  refuseUnless(!clockOf(record.clocks, signUpConfigId), '该次打卡已完成，无需补卡')
  const isAsked = (one: Application) =>
    one.status === waiting && Number(one.signUpConfigId) === signUpConfigId
  // One open application for each step of a record, or two approvals could decide on the same
  // clock-in.
  refuseUnless(!makeUpClocks.where('busiId', record.id).some(isAsked), '该次打卡已有补卡申请在审批中')

  const itemName = stationDictionaries.textOf('WORK_MATTER_TYPE', matter?.typeName) ?? ''
  const content = { ...form, busiId: record.id, signUpConfigId, signUpName, itemName, city: area }
  // With an id, the applicant's own rejected application is changed and waits again. Without one,
  // a new application is stored.
  const application = id
    ? step.resubmit(mine(call).need(id), content)
    : makeUpClocks.insert({ ...content, memberId: call.member.id, status: waiting, createTime: nowText() })
  log(application.id, call.member, '提交申请')
  // Started only after the application is stored, because the request and its link need the id.
  const { id: approvalId } = requests.start({
    title: `${call.member.name}的补卡申请：${form.compensateDate} ${signUpName}`,
    applicant: call.member,
    steps: { 主管审批: ['主管'] },
    data: { id: application.id },
    appUrl: `/serviceStation/employeeManage/attendance/makeUpCardDetail?id=${application.id}`,
  })
  // Replaces the id of an earlier request, so that a resubmitted application follows its new
  // approval.
  makeUpClocks.update(application.id, { approvalId })
  return true
})
