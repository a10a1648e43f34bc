/*
 * Builds a made-up past for the tools: three calendar years of issues, counts, losses, write-offs
 * and hand-overs, and then open records in many states. One History holds the rows in plain
 * arrays, and its methods add rows and change earlier ones in place. An event works on the tools
 * as they stand when it is told, so the starting kit comes first, then the years, then the
 * present. Approvals are collected beside the records and handed to addDemoApprovals. Times are
 * reckoned from now(), so the data doesn't age.
 */
import dayjs, { type Dayjs } from 'dayjs'
import { serviceLifeOf } from '@/api/toolManagement/configs'
import type { Approval } from '@server/core/approvalFlow'
import { cast } from '@server/core/cast'
import { now, timeText } from '@server/core/clock'
import { newId } from '@server/core/database'
import { perDataSet } from '@server/core/dataSet'
import { addDemoApprovals, pastRequest } from '@server/core/demoApprovals'
import { demoPhoto } from '@server/core/files'
import { orderNumber } from '@server/core/orderNumbers'
import { members, type Member } from '@server/core/people'
import { materials } from '@server/serviceStation/catalogue'
import { directStations, engineersOf } from '@server/stations/stations'
import { categoryName, isToBeCounted, requestFor, reviews } from './kinds'
import type * as kinds from './kinds'

type Row<T> = T & { id: number }
type Keeper = Row<Member>

/** The tools that stations keep a record of. */
const configured: [name: string, category: string, spec: string, more?: Partial<kinds.Config>][] = [
  ['故障诊断仪', 'DETECTION', '蓝牙版，含 OBD 线束', { equipCondition: '直服/个' }],
  ['数字万用表', '检测类', 'CAT III 1000V'],
  ['扭矩扳手', 'METAL', '60–340 N·m'],
  ['套筒组套', '金属类', '32 件套'],
  ['液压千斤顶', 'FUNCTION', '20 吨', { purchaseChannel: 'MRO采购' }],
  ['气动冲击扳手', '功能类', '1 英寸', { status: 'DISABLED' }],
  ['绝缘手套', 'PROTECTION', '耐压 1000V', { purchaseChannel: 'MRO采购' }],
  ['防护面罩', '防护类', '防电弧', { participateInventory: '否' }],
]

const dayOf = (time: Dayjs) => time.format('YYYY-MM-DD')
/** A time in the working hours so many days ago, which differs from day to day. */
const ago = (days: number) =>
  dayjs(now())
    .subtract(days, 'day')
    .startOf('day')
    .add(560 + (Math.abs(days * 37) % 420), 'minute')
const owned = ({ id, orgId }: Keeper, time: Dayjs) => ({
  keeperId: id,
  stationId: orgId,
  createTime: timeText(time),
})

/**
 * Returns the very object it has pushed, so a caller that changes it later changes the stored row
 * too. NoInfer lets the array alone decide T, so a record that lacks a required field is a type
 * error.
 */
function add<T>(rows: Row<T>[], record: NoInfer<T>) {
  const row = { ...record, id: newId() }
  rows.push(row)
  return row
}

/** What has happened with the tools. Each method tells an event, and adds its records, which name each other. */
class History {
  configs: Row<kinds.Config>[] = []
  requisitions: Row<kinds.Requisition>[] = []
  tools: Row<kinds.Tool>[] = []
  handovers: Row<kinds.Handover>[] = []
  scraps: Row<kinds.Scrap>[] = []
  compensations: Row<kinds.Compensation>[] = []
  mainTasks: Row<kinds.MainTask>[] = []
  subTasks: Row<kinds.SubTask>[] = []
  approvals: Row<Approval>[] = []

  constructor() {
    const usual = {
      equipCondition: '每人/个',
      participateInventory: '是',
      purchaseChannel: '配件系统',
      status: 'ACTIVE',
    } as const
    for (const [materialName, category, spec, more] of configured) {
      const materialId = materials.only({ materialName }).id
      // The extra settings are spread last so that they override the usual ones, such as DISABLED
      // for 气动冲击扳手.
      add(this.configs, { ...usual, materialId, category, spec, createTime: timeText(ago(2400)), ...more })
    }
  }

  /**
   * Relies on configs having the same order as configured. An unknown name gives index -1 and so
   * undefined, which issue takes as not configured. It is an arrow function because issue passes
   * it to every() unbound, where a method would lose its this.
   */
  configOf = (name: string) => this.configs[configured.findIndex(([one]) => one === name)]

  /** A keeper gets tools. A tool without a configuration isn't taken in. */
  issue(keeper: Keeper, time: Dayjs, names: string[], receiveType = '补充领用') {
    // One unconfigured name marks the whole requisition with a delay and retries, though its other
    // tools are still taken in. 防护面罩 with 绝缘鞋 makes two lines but one tool.
    const fails = !names.every(this.configOf)
    // The destructured lines are the array inside the stored requisition, so the pushes below fill
    // the record itself.
    const { id: requisitionId, lines } = add(this.requisitions, {
      ...owned(keeper, time),
      outboundOrderNo: orderNumber('LL', time),
      receiveType,
      delayMinutes: fails ? 45 : 0,
      retryCount: fails ? 3 : 0,
      lines: [],
    })
    // Unconfigured names drop out of the result, so a caller may match tools to names by position
    // only if all the names are configured.
    return names.flatMap(materialName => {
      const config = this.configOf(materialName)
      const instanceNo = config && orderNumber('GJ', time)
      lines.push({ materialId: materials.only({ materialName }).id, instanceNo })
      if (!config) return []
      // Cupboards go round from 1 to 6 by the number of tools so far: the first tool gets 1, and
      // the seventh gets 1 again.
      const storageLocation = `工具间 ${(this.tools.length % 6) + 1} 号柜`
      return add(this.tools, {
        ...owned(keeper, time),
        instanceNo,
        configId: config.id,
        requisitionId,
        status: 'IN_USE',
        storageLocation,
      })
    })
  }

  /** A keeper gets a tool, so long ago that its life ends on this day. */
  issueExpiring = (keeper: Keeper, name: string, day: Dayjs) =>
    this.issue(keeper, day.subtract(serviceLifeOf(categoryName(this.configOf(name).category)), 'year'), [
      name,
    ])[0]

  /** Gives a submitted record the approval that fits its state. Approvals older than a year aren't kept. */
  review(kind: kinds.Review, record: Row<kinds.Numbered & { status: string }>, time: Dayjs) {
    if (['CREATED', 'PENDING', 'ABANDONED'].includes(record.status) || time.isBefore(ago(365))) return
    const states: Record<string, Approval['state']> = { IN_REVIEW: 'waiting', REJECTED: 'rejected' }
    // Finished states such as WRITTEN_OFF and COMPLETED aren't in the table and count as passed.
    const state = states[record.status] ?? 'passed'
    const request = pastRequest(kind, timeText(time), requestFor(kind, record), state)
    record.approvalId = add(this.approvals, request).id
  }

  numbered = (prefix: string, keeperId: number, time: Dayjs) => ({
    ...owned(members.get(keeperId)!, time),
    orderNo: orderNumber(prefix, time),
  })

  /** A keeper asks for a tool to be written off. */
  scrap(tool: Row<kinds.Tool>, time: Dayjs, status: kinds.Scrap['status'], damage?: string) {
    // Whether damage is given decides the type, the reason and the photo. Without it the tool is
    // scrapped for its age.
    const order = add(this.scraps, {
      ...this.numbered('BF', tool.keeperId, time),
      toolId: tool.id,
      status,
      scrapType: damage ? 'DAMAGE_SCRAP' : 'EXPIRE_SCRAP',
      scrapReason: damage ?? '已到使用年限，申请报废换新',
      photos: damage ? [demoPhoto('损坏部位')] : [],
    })
    // The other states leave the tool as it is, so one tool can appear in several orders that came
    // to nothing.
    if (status === 'WRITTEN_OFF') Object.assign(tool, { status: 'SCRAPPED', retireTime: timeText(time) })
    this.review(reviews.scrap, order, time)
  }

  handOver(tool: Row<kinds.Tool>, receiver: Keeper, time: Dayjs, status: kinds.Handover['status']) {
    const [handoverType, reason] =
      status === 'COMPLETED' ? ['调岗', '调往外勤组，工具留站使用'] : ['临时移交', '外出培训两周']
    // Must come before the keeper is changed below, because the giver is read from tool.keeperId.
    const order = add(this.handovers, {
      ...this.numbered('JJ', tool.keeperId, time),
      receiverId: receiver.id,
      toolIds: [tool.id],
      status,
      handoverType,
      planHandoverDate: dayOf(time),
      actualCompleteDate: status === 'COMPLETED' ? dayOf(time) : undefined,
      reason,
      remark: reason,
    })
    if (status === 'IN_REVIEW') tool.status = 'PENDING_HANDOVER'
    if (status === 'COMPLETED') Object.assign(tool, { keeperId: receiver.id, stationId: receiver.orgId })
    this.review(reviews.handover, order, time)
  }

  /** Headquarters has the tools of these keepers counted. */
  planCount(
    keepers: Keeper[],
    time: Dayjs,
    inventoryType: string,
    dispatchMode: string,
    stage: kinds.MainTask['stage'] = 'DISPATCHED',
  ) {
    // Nine keepers or more make it a count of all direct stations. With fewer, their own stations
    // are listed, each once.
    const allStationFlag = keepers.length > 8
    return add(this.mainTasks, {
      taskNo: orderNumber('PD', time),
      creatorId: cast.headquarters.memberId,
      keeperIds: keepers.map(one => one.id),
      stationIds: allStationFlag
        ? directStations().map(one => one.id)
        : [...new Set(keepers.map(one => one.orgId))],
      allStationFlag,
      inventoryType,
      dispatchMode,
      mainKeeperName: cast.headquarters.name,
      planStartDate: dayOf(time),
      planEndDate: dayOf(time.add(1, 'month')),
      remark: '',
      stage,
    })
  }

  /** A keeper counts his tools. Returns the lines, in which nothing is wrong yet. */
  count(task: Row<kinds.MainTask>, keeper: Keeper, status: kinds.SubTask['status']) {
    // The count is made at 09:00 on the first planned day and handed in six hours later.
    const time = dayjs(task.planStartDate).add(9, 'hour')
    const isCounted = status !== 'PENDING' && status !== 'ABANDONED'
    // Creation times are compared as text, which leaves out tools issued after the count. Keeper
    // and status are those of this moment, so a loss or hand-over that follows the count must be
    // told after it.
    const kept = this.tools.filter(
      one =>
        one.keeperId === keeper.id &&
        one.createTime < timeText(time) &&
        isToBeCounted(
          one,
          this.configs.find(({ id }) => id === one.configId)!,
        ),
    )
    const subTask = add(this.subTasks, {
      ...this.numbered('PZ', keeper.id, time),
      mainTaskId: task.id,
      status,
      submitTime: isCounted ? timeText(time.add(6, 'hour')) : undefined,
      lines: kept.map(({ id }) => ({
        toolId: id,
        ...(isCounted && { physicalStatus: '正常' as const, photoUrls: [demoPhoto('现场照片')] }),
      })),
    })
    this.review(reviews.count, subTask, time.add(6, 'hour'))
    // This is the stored array itself, so that findFault can still mark its lines.
    return subTask.lines
  }

  /** A count finds something wrong with a tool. */
  findFault(
    lines: kinds.Line[],
    tool: Row<kinds.Tool>,
    time: Dayjs,
    responsibilityType: string,
    abnormalDesc: string,
  ) {
    const found = { diffNo: orderNumber('CY', time), abnormalDesc }
    // The tool must be among these lines, so it has to be issued before the count. Otherwise find
    // gives undefined and Object.assign throws.
    Object.assign(
      lines.find(one => one.toolId === tool.id)!,
      { ...found, physicalStatus: '异常', responsibilityType },
    )
    return found
  }

  /** A count finds that a tool is lost, which its keeper pays for. */
  findLost(
    lines: kinds.Line[],
    tool: Row<kinds.Tool>,
    time: Dayjs,
    status: kinds.Compensation['status'],
    daysTaken = 0,
  ) {
    // The difference number and description go into both the line and the compensation, which ties
    // the two together. A confirmTime exists only for COMPLETED, and it becomes the tool's
    // retirement time; without it the tool is COMPENSATING.
    const { confirmTime: retireTime } = add(this.compensations, {
      ...this.numbered('PC', tool.keeperId, time),
      ...this.findFault(lines, tool, time, '人为', '外出救援后遗失'),
      toolId: tool.id,
      status,
      ...(status !== 'PENDING_APPROVAL' && { approver: cast.headquarters.name, approveTime: timeText(time) }),
      ...(status === 'COMPLETED' && { confirmTime: timeText(time.add(daysTaken, 'day')) }),
    })
    Object.assign(tool, { status: retireTime ? 'COMPENSATED' : 'COMPENSATING', retireTime })
  }
}

/** The counts, renewals and hand-overs of a year. Each year, other keepers lose tools or renew them late. */
function addYear(history: History, keepers: Keeper[], yearsAgo: number) {
  const start = dayjs(now()).subtract(yearsAgo, 'year').startOf('year')
  // The current year ends today, and the shares below are shares of the days passed. On 10
  // February 40 days have passed, so at(0.5) is 21 January at 08:00.
  const daysPassed = Math.min(365, dayjs(now()).diff(start, 'day'))
  if (daysPassed < 5) return // too few for the events of a year
  const at = (share: number) => start.add(Math.floor(daysPassed * share), 'day').add(8, 'hour')
  // The pair of type and mode is picked by yearsAgo, which must therefore be 0, 1 or 2.
  const task = history.planCount(
    keepers,
    at(0.5),
    ...([
      ['季度盘点', '自动'],
      ['ALL', 'AUTO'],
      ['CYCLE', 'MANUAL'],
    ][yearsAgo] as [string, string]),
  )
  keepers.forEach((keeper, place) => {
    // Runs from 0 to 6 and spreads the mishaps: 1 renews three days late, 2 and 5 lose a tool, 3
    // hands one over. The second keeper (place 1) gets 5 this year, 1 last year and 4 the year
    // before.
    const luck = (place * 5 + yearsAgo * 3) % 7
    const old = history.issueExpiring(keeper, '绝缘手套', at(0.3))
    history.scrap(old, at(0.3).add(luck === 1 ? 3 : 0, 'day'), 'WRITTEN_OFF')
    const mislaid = ['数字万用表', '套筒组套', '液压千斤顶'][place % 3]
    // Issued well before the count at at(0.5), so that the tool is among the lines in which
    // findLost marks it.
    const [lost] = luck % 3 === 2 ? history.issue(keeper, at(0.1).subtract(1, 'day'), [mislaid]) : []
    const lines = history.count(task, keeper, 'COMPLETED')
    // The 20 days to settle apply only when more than 60 days have passed, which keeps the
    // confirmation in the past. With 61 days, the count is 30 days in and the confirmation 50.
    if (lost) history.findLost(lines, lost, at(0.5), 'COMPLETED', luck === 5 && daysPassed > 60 ? 20 : 0)
    const colleague = keepers.find(one => one.orgId === keeper.orgId && one !== keeper)
    // The tool is issued at 0.6, after the count, so it isn't missing from the count's lines. A
    // keeper without a colleague at his station hands nothing over.
    if (luck === 3 && colleague)
      history.handOver(history.issue(keeper, at(0.6), ['套筒组套'])[0], colleague, at(0.7), 'COMPLETED')
  })
}

/** The open records: some in every state, most of them of the first two engineers. */
function addPresent(history: History, keepers: Keeper[]) {
  const [ma, zheng] = [cast.engineer, cast.secondEngineer].map(({ memberId }) => members.get(memberId)!)
  const [far, further] = keepers.slice(-2)
  // Tools and variables match by position, which works because all five names are configured. The
  // disabled 气动冲击扳手 is taken in too, as issue only asks whether a configuration exists.
  const [jack, scanner, sockets, meter, wrench] = history.issue(
    ma,
    ago(70),
    ['液压千斤顶', '故障诊断仪', '套筒组套', '数字万用表', '气动冲击扳手'],
    '岗位配备',
  )
  const [hisJack, hisMeter] = history.issue(zheng, ago(64), ['液压千斤顶', '数字万用表'], '岗位配备')
  const [farWrench, farMask] = history.issue(far, ago(50), ['气动冲击扳手', '防护面罩'])
  // Set directly, so this tool has the state without a scrap order or a retirement time.
  farMask.status = 'WRITTEN_OFF'
  history.issue(ma, ago(5), ['防护面罩', '绝缘鞋'])
  // This name has no configuration, so the call leaves a requisition with retries and no tool.
  history.issue(further, ago(3), ['胎压检测仪'])
  history.issue(zheng, ago(1), ['防护面罩'], '以旧换新')

  const overdue = history.issueExpiring(ma, '绝缘手套', ago(12))
  history.issueExpiring(ma, '防护面罩', ago(40))
  // A negative number of days lies ahead: the life of this tool ends in 18 days.
  history.issueExpiring(ma, '套筒组套', ago(-18))
  // Spreads the ends of life between 150 days ahead and 49 days ago. Place 0 gives -150, which is
  // ahead, and place 3 gives 9, which is past.
  keepers
    .slice(2)
    .forEach((keeper, place) => history.issueExpiring(keeper, '绝缘手套', ago(((place * 53) % 200) - 150)))

  const special = history.planCount([ma, zheng, far], ago(25), '专项盘点', '手动')
  const lines = history.count(special, ma, 'COMPLETED')
  history.findLost(lines, meter, ago(24), 'PENDING_CONFIRM')
  history.findFault(lines, wrench, ago(24), '非人为', '气缸漏气，无法达到额定扭矩')
  history.findLost(history.count(special, zheng, 'COMPLETED'), hisMeter, ago(24), 'PENDING_APPROVAL')
  history.count(special, far, 'COMPLETED')

  history.scrap(overdue, ago(14), 'REJECTED')
  history.scrap(sockets, ago(20), 'ABANDONED', '棘轮打滑')
  history.scrap(wrench, ago(6), 'IN_REVIEW', '气缸漏气，无法修复')
  history.scrap(jack, ago(2), 'CREATED', '油缸渗油')
  history.scrap(farWrench, ago(4), 'IN_REVIEW', '壳体开裂')
  // The jack can be in several orders, since CREATED and ABANDONED don't touch the tool.
  // Hand-overs in review, as for the scanner, set it to PENDING_HANDOVER.
  history.handOver(jack, zheng, ago(16), 'ABANDONED')
  history.handOver(sockets, zheng, ago(9), 'REJECTED')
  history.handOver(scanner, zheng, ago(3), 'IN_REVIEW')
  history.handOver(jack, zheng, ago(1), 'CREATED')
  history.handOver(hisJack, ma, ago(2), 'IN_REVIEW')

  history.count(history.planCount([ma], ago(45), 'SPECIAL', 'MANUAL', 'ABANDONED'), ma, 'ABANDONED')
  const running = history.planCount([ma, zheng, far, further], ago(8), '季度盘点', '手动')
  history.count(running, ma, 'REJECTED')
  history.count(running, zheng, 'IN_REVIEW')
  history.count(running, far, 'IN_REVIEW')
  history.count(running, further, 'COMPLETED')
  const fresh = history.planCount([ma, further], ago(1), '年度盘点', '自动')
  for (const keeper of [ma, further]) history.count(fresh, keeper, 'PENDING')
  // This plan isn't dispatched yet, so no counts are added for it.
  history.planCount([far], ago(1), '专项盘点', '手动', 'CREATED')
}

export const demo = perDataSet('demo of the tools', () => {
  const history = new History()
  const keepers = directStations().flatMap(({ id }) => engineersOf(id))
  // The starting kits are issued nine days apart: 1000 days ago for the first keeper, 991 for the
  // second.
  keepers.forEach((keeper, place) =>
    history.issue(keeper, ago(1000 - place * 9), ['扭矩扳手', '数字万用表'], '新入职领用'),
  )
  // The oldest year comes first, because a count sees the tools as the events told before it have
  // left them.
  for (const yearsAgo of [2, 1, 0]) addYear(history, keepers, yearsAgo)
  addPresent(history, keepers)
  return history
})

// These must come from the same history as the records, whose approvalId names them.
addDemoApprovals(() => demo().approvals)
