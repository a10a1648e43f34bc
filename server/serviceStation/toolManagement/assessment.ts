/*
 * Scores how well stations and engineers look after their tools, and gathers the figures of the
 * dashboard. Nothing is stored: the results are worked out from the tool records on request.
 * `scoresOf` gets a predicate that tells whose records to take, turns them into dated cases, and
 * has `rateOf` make a percentage of the cases of a year. The station and engineer lists differ
 * mainly in that predicate, and the dashboard reuses one of the rates.
 */
import dayjs from 'dayjs'
import { mapValues, sum } from 'es-toolkit'
import { factoryService } from '@/api/audience'
import * as api from '@/api/toolManagement/assessment'
import { toolUsers } from '@/api/toolManagement/service'
import { expiryOf, isRetired, toolStatuses } from '@/api/toolManagement/tools'
import { divide, sumOf, times } from '@/utils/money'
import { waitingApprovals } from '@server/core/approvals'
import { now, thisMonth, today } from '@server/core/clock'
import type { Stored } from '@server/core/database'
import { refuseUnless } from '@server/core/refusal'
import { serve, type Call } from '@server/core/serve'
import { engineersOf, type Station } from '@server/stations/stations'
import { reviews, type Owned, type SubTask, type Tool } from './kinds'
import {
  compensations,
  expireDateOf,
  handovers,
  mainTasks,
  scrapInReview,
  scraps,
  seenStations,
  stationCodeOf,
  subTasks,
  tools,
} from './records'

const daysToCompensate = 15
const thisYear = () => dayjs(now()).year()

const yearOf = ({ createTime }: { createTime: string }) => Number(createTime.slice(0, 4))
/**
 * Uses the date from `expireDateOf` in place of the tool's own. `figuresOf` counts a tool as a
 * warning whenever this gives a non-empty result, not just for 'OVERDUE'.
 */
const expiry = (tool: Tool) => expiryOf({ ...tool, expireDate: expireDateOf(tool) }, now())

/**
 * The comparison is strict, so a task whose plan ends today isn't due yet.
 */
const isDue = ({ mainTaskId }: SubTask) => mainTasks.get(mainTaskId)!.planEndDate < today()

/** The scores of a station or an engineer, by the records that are theirs. */
function scoresOf(isTheirs: (record: Owned) => boolean, year = thisYear()): api.Scores {
  /** Whether a record counts. Drafts and abandoned ones don't. */
  const isCounted = (record: Owned & { status: string }) =>
    isTheirs(record) && !['CREATED', 'ABANDONED', 'ENDED'].includes(record.status)
  /** Whether a record is decided. What waits for an approval doesn't count as a failure yet. */
  const isDecided = (record: Owned & { status: string }) =>
    isCounted(record) && !['IN_REVIEW', 'PENDING_APPROVAL'].includes(record.status)

  /**
   * The percentage of good cases in a year, or else in the last year before it that had any. Older cases that are still
   * open count, too. Without any case it is 100.
   */
  function rateOf<T extends { createTime: string; isOpen?: boolean }>(
    cases: T[],
    isGood: (one: T) => boolean,
  ) {
    // Asked for 2024 with cases in 2021, 2022 and 2025, this gives 2022. Without a case up to that
    // year, `Math.max` of nothing is -Infinity, which matches no case and so leads to the 100
    // below.
    const latest = Math.max(...cases.map(yearOf).filter(one => one <= year))
    const counted = cases.filter(one => yearOf(one) === latest || (one.isOpen && yearOf(one) < latest))
    return counted.length ? divide(counted.filter(isGood).length * 100, counted.length, 1) : 100
  }

  // The cases are the lines, not the tasks, so a task with many tools weighs more. Lines take over
  // the creation time of their task, by which `rateOf` finds their year.
  const passedLines = subTasks
    .all(one => isCounted(one) && one.status === 'COMPLETED')
    .flatMap(({ lines, createTime }) => lines.map(line => ({ ...line, createTime })))
  // The keeper is looked up on the tool, so a renewal counts for whoever keeps the tool now. A
  // request made on the day of expiry is still in time.
  const renewals = scraps
    .all(
      one =>
        isCounted({ ...one, keeperId: tools.get(one.toolId)!.keeperId }) &&
        one.scrapType === 'EXPIRE_SCRAP' &&
        one.status !== 'REJECTED',
    )
    .map(({ createTime, toolId }) => ({
      createTime,
      inTime: createTime.slice(0, 10) <= expireDateOf(tools.get(toolId)!),
    }))
  // Expired tools without a scrap in review are failures dated by their expiry. As open cases they
  // also weigh on later years that have cases of their own, until something is done about them.
  const overdue = tools
    .all(one => isTheirs(one) && expiry(one) === 'OVERDUE' && !scrapInReview(one.id))
    .map(one => ({ createTime: expireDateOf(one), inTime: false, isOpen: true }))
  // An inventory task that isn't completed counts as a failure only once it is due. A compensation
  // that isn't confirmed yet is measured up to now, and since `diff` drops part days, 15 days and
  // some hours are still in time.
  const earned: api.Rates = {
    accountConsistencyRate: rateOf(passedLines, line => line.physicalStatus === '正常'),
    renewTimelyRate: rateOf([...renewals, ...overdue], one => one.inTime),
    handoverCompleteRate: rateOf(handovers.all(isDecided), one => one.status === 'COMPLETED'),
    inventoryCompleteRate: rateOf(
      subTasks.all(one => isDecided(one) && (one.status === 'COMPLETED' || isDue(one))),
      one => one.status === 'COMPLETED',
    ),
    compensationTimelyRate: rateOf(
      compensations.all(isDecided),
      one => dayjs(one.confirmTime ?? now()).diff(one.approveTime, 'day') <= daysToCompensate,
    ),
  }
  // People who never kept a tool get 0, or they would lead the ranking.
  const rates = tools.find(isTheirs) || subTasks.find(isTheirs) ? earned : mapValues(earned, () => 0)
  // Dividing by 100 makes the weights percentages: a rate of 90 with a weight of 20 adds 18
  // points.
  return {
    ...rates,
    totalScore: divide(
      sumOf(api.indicators, ({ field, weight }) => times(rates[field], weight)),
      100,
      1,
    ),
  }
}

const isAt = (stationId: number) => (record: Owned) => record.stationId === stationId
/**
 * Without a station id these are all stations that the caller may see. An id outside them gives an
 * empty list, not a refusal.
 */
const chosenStations = (stationId: number | undefined, call: Call) =>
  seenStations(call).filter(({ id }) => !stationId || id === stationId)

serve(api.getStationAssessmentIndicators, toolUsers, ({ stationId, year = thisYear() }, call) =>
  chosenStations(stationId, call).map(({ id, name }) => ({
    stationName: name,
    ...scoresOf(isAt(id), year),
  })),
)

// Records are matched by keeper alone, so those that an engineer has at another station count
// here, too.
serve(api.getEngineerAssessmentIndicators, toolUsers, ({ stationId, year }, call) =>
  chosenStations(stationId, call).flatMap(station =>
    engineersOf(station.id).map(({ id, name, domainAccount }) => ({
      engineerName: name,
      domainAccount,
      stationName: station.name,
      ...scoresOf(record => record.keeperId === id, year),
    })),
  ),
)

const figuresOf = (all: Tool[]) => ({
  totalTools: all.filter(one => !isRetired(one)).length,
  inUseTools: all.filter(one => one.status === 'IN_USE').length,
  expireWarnings: all.filter(expiry).length,
})

const overviewOf = ({ id, name }: Stored<Station>, year?: number): api.StationOverview => ({
  stationId: id,
  stationName: name,
  stationCode: stationCodeOf(id),
  ...figuresOf(tools.all(isAt(id))),
  accountConsistencyRate: scoresOf(isAt(id), year).accountConsistencyRate,
})

serve(api.getDashboardOverview, factoryService, (_, call) => {
  const figures = figuresOf(tools.all())
  const month = thisMonth()
  // The tools in use of the station network when the month began, including those retired since.
  // With 40 of them, 3 added and 1 retired this month, the total is 42 and the change is 2.
  const lastMonths = tools.all(
    one => one.createTime < month && (!isRetired(one) || (one.retireTime ?? '') >= month),
  )
  // Compensations are counted by their own status, because they are approved by a step on the
  // order and not through an approval request.
  const pending = {
    ...mapValues(reviews, kind => waitingApprovals().filter(one => one.kind === kind).length),
    compensation: compensations.all(one => one.status === 'PENDING_APPROVAL').length,
  }
  return {
    statistics: {
      ...figures,
      monthOverMonth: figures.totalTools - lastMonths.length,
      inUseRatio: divide(figures.inUseTools * 100, figures.totalTools, 1),
      pendingApprovals: sum(Object.values(pending)),
    },
    pending,
    stations: seenStations(call).map(station => overviewOf(station)),
  }
})

// Unlike the lists, this refuses a station that the caller can't see. Statuses without a tool are
// returned with a count of 0.
serve(api.getStationDetail, factoryService, ({ stationId, year }, call) => {
  const station = seenStations(call).find(({ id }) => id === stationId)
  refuseUnless(station, '直服站不存在')
  const kept = tools.all(isAt(stationId))
  const inventoryStatus = toolStatuses.map(status => ({
    status,
    count: kept.filter(one => one.status === status).length,
  }))
  return { ...overviewOf(station, year), inventoryStatus }
})
