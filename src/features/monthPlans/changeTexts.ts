/*
 * Turns entries of a plan's change log into lines of Chinese text. `entryLines` reads the row
 * before and after the change and picks the lines by the type of change; for an edit it relies on
 * `changeTexts`, which describes only what differs between the two. The helpers put false in place
 * of a line that doesn't apply, and `changeTexts` drops these when it joins the lines.
 */
import { unanswered } from '@/api/customerBook'
import {
  changeTypes,
  optTypes,
  reasonFields,
  type PlanChangeLogEntry,
  type PlanCustomer,
} from '@/api/monthPlans'
import { isSame } from '@/utils/form'
import { readRecord } from '@/utils/json'
import { monthTitle } from '@/utils/dates'
import { isEmptyTransportValue } from './transport'

type Row = Partial<PlanCustomer>

const yesNo = (isYes: unknown) => (isYes ? '是' : '否')
/**
 * An empty value becomes '-' without its unit.
 */
const transportText = (value: unknown, unit = '') => (isEmptyTransportValue(value) ? '-' : `${value}${unit}`)
export const scaleText = (value: unknown) => transportText(value, '万吨/年')

function truckLines({ intentionList: trucks = [] }: Row) {
  return trucks.map(
    (one, index) =>
      `${index + 1}、需求车型：${one.predictBuyCarName},需求台数：${one.buyNum}${index < trucks.length - 1 ? ';' : ''}`,
  )
}

/**
 * The lengths are compared first, so `before[index]` exists whenever `some` runs. Trucks are
 * matched by position, so a new order counts as a change. `buyNum` isn't compared: a new number
 * shows only through `optType`.
 */
const trucksDiffer = ({ intentionList: before = [] }: Row, { intentionList: after = [] }: Row) =>
  before.length !== after.length ||
  after.some(
    (one, index) =>
      one.id !== before[index].id ||
      one.predictBuyCarId !== before[index].predictBuyCarId ||
      one.optType !== Number(optTypes.unchanged),
  )

const withStations = (row: Row) => [
  '运营场景是否存在充换电站：是',
  `充电站数量：${row.stationCount ?? ''}`,
  `充电枪数量：${row.chargingGunCount ?? ''}`,
  row.meetRequire === 1 && '是否满足场景需求：是',
  ...(row.meetRequire === 0 ? ['是否满足场景需求：否', `下一步计划：${row.nextPlan ?? ''}`] : []),
]

const withoutStations = (row: Row) => [
  '运营场景是否存在充换电站：否',
  `是否有建站计划：${yesNo(row.haveStationPlan === 1)}`,
  row.haveStationPlan === 1 && `建站计划详情：${row.haveStationPlanDetail ?? ''}`,
]

/** Describes the changes of an edited row: a text for before, and one for after. */
export function changeTexts(before: Row, after: Row) {
  const differs = (field: keyof Row) => !isSame(before[field], after[field])

  /** Returns the changed answers about charging stations. Unanswered questions are left out. */
  function stationLines(row: Row) {
    const { haveStation, haveStationPlan, meetRequire } = row
    // Once this answer changes, each side lists its whole block, since the questions that follow
    // it differ. From 0 to 1, the text before tells of building plans and the one after gives the
    // counts.
    if (differs('haveStation')) {
      if (haveStation === unanswered) return []
      return haveStation ? withStations(row) : withoutStations(row)
    }
    // Counts matter only on a side that has stations. A change from 2 to 3 prints the heading and
    // the station count on both sides, but no unchanged gun count.
    const [stations, guns] = (['stationCount', 'chargingGunCount'] as const).map(
      field => haveStation === 1 && differs(field),
    )
    const planned = differs('haveStationPlan') && haveStationPlan !== unanswered
    const met = differs('meetRequire') && meetRequire !== unanswered
    // The next plan belongs to an unmet requirement. If `meetRequire` goes from 1 to 0, only the
    // text after includes it; if that answer stays, a changed `nextPlan` is enough.
    return [
      (stations || guns) && '运营场景是否存在充换电站：是',
      stations && `充电站数量：${row.stationCount ?? ''}`,
      guns && `充电枪数量：${row.chargingGunCount ?? ''}`,
      planned && `是否有建站计划：${yesNo(haveStationPlan)}`,
      planned && haveStationPlan && `建站计划详情：${row.haveStationPlanDetail ?? ''} `,
      met && `是否满足场景需求：${yesNo(meetRequire === 1)}`,
      (differs('meetRequire') ? met && meetRequire !== 1 : differs('nextPlan')) &&
        `下一步计划：${row.nextPlan ?? ''} `,
    ]
  }

  const linesOf = (row: Row) => [
    differs('priorityStr') && `拜访优先级：${row.priorityStr ?? ''}`,
    differs('buyMonth') && `需求月份：${monthTitle(row.buyMonth)}`,
    ...(trucksDiffer(before, after) ? truckLines(row) : []),
    differs('transportScale') && `运力规模：${scaleText(row.transportScale)}`,
    differs('transportDesc') && `运力描述：${transportText(row.transportDesc)}`,
    ...stationLines(row),
  ]
  return [before, after].map(row =>
    (Object.keys(row).length ? linesOf(row) : []).map(line => (line ? `${line}\n` : '')).join(''),
  )
}

/** Returns the lines of a log entry. `reason` is the text of its reason. */
export function entryLines(entry: PlanChangeLogEntry, reason: string) {
  const [before, after] = [entry.beforeChange, entry.afterChange].map(text => readRecord<PlanCustomer>(text))
  const [was, is] = [before, after].map(row => row.customerName ?? '')
  // A reason that `reasonFields` doesn't list adds no lines.
  const reasons = (reasonFields[entry.changeReason ?? ''] ?? []).map(
    ([field, label]) =>
      `${label}：${field === 'delayBuyMonth' ? monthTitle(entry[field]) : (entry[field] ?? '')}`,
  )
  switch (entry.changeType) {
    case changeTypes.add:
      return [`新增客户名称：${is}`, `新增理由：${entry.addReason ?? ''}`, ...reasons]
    case changeTypes.remove:
      return [`移除客户名称：${was}`, `移除理由：${reason}`, ...reasons]
    case changeTypes.edit: {
      const texts = changeTexts(before, after)
      return [
        `目标客户：${was}`,
        `修改理由：${reason}`,
        ...reasons,
        '变更前信息：',
        texts[0],
        '变更后信息：',
        texts[1],
      ]
    }
    default:
      // Any type other than add, remove and edit is told as one customer replacing another.
      return [`更换前客户名称：${was}`, `更换后客户名称：${is}`, `更换理由：${reason}`, ...reasons]
  }
}
