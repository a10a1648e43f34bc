/*
 * Serves the rounds in which a customer passes through the sales stages. A round is worked on,
 * then finished by competFinish and then filed by historyWork, which starts the next one, and
 * refusals enforce this order. The current stage and the days spent in each stage aren't stored
 * but worked out from the round's moves. Changes to work, moves and finishing go through
 * changeOpenRound, and the history calls read filed rounds alone.
 */
import dayjs from 'dayjs'
import { omit, sumBy } from 'es-toolkit'
import type { Id } from '@/api/customerBook'
import type { StageState } from '@/api/earlierCustomers'
import { isNotEmpty } from '@/utils/form'
import { nowText } from '@server/core/clock'
import { pageOf } from '@server/core/lists'
import { refuseUnless } from '@server/core/refusal'
import { serve, type Call } from '@server/core/serve'
import { customerToChange, customerToRead } from '@server/marketing/customerBook/customers'
import { countsOf } from '@server/marketing/customerBook/views'
import { changeRound, earlierBooks, newRound, roundOf, type EarlierBook } from './books'
import type { Round } from './kinds'
import { stages } from './stageTable'

/**
 * The last move tells the stage. A round without moves gives 0, which pages can tell apart from a
 * round that has entered stage 1.
 */
export const stageStateOf = ({ moves, finishTime }: Round): StageState => ({
  stageSort: moves.at(-1)?.stageSort ?? 0,
  workFinish: finishTime ? 1 : 0,
  workFinishTime: finishTime,
})

/** The stage of a round. Before its first move, it is the first one. */
const currentOf = (round: Round) => stageStateOf(round).stageSort || 1

/** The whole days of all stays in a stage together. */
function daysIn({ startTime, moves, finishTime = nowText() }: Round, stageSort: number) {
  // The first stage begins with the round even if no move says so. If the first move enters stage
  // 1 at the start time, this added stay simply has no length.
  const stays = [{ stageSort: 1, time: startTime }, ...moves]
  // Each stay lasts until the next move, and the last one until the round's finish or the present.
  // With a start on day 0, moves to 2 on day 3, back to 1 on day 5 and to 2 on day 6, by day 10
  // stage 1 has 3 + 1 = 4 days and stage 2 has 2 + 4 = 6.
  const days = sumBy([...stays.entries()], ([place, stay]) =>
    stay.stageSort === stageSort
      ? dayjs(stays[place + 1]?.time ?? finishTime).diff(stay.time, 'day', true)
      : 0,
  )
  // Rounding down comes after the sum, so two stays of half a day make one day instead of none.
  return Math.floor(days)
}

/**
 * Follows the order of the checklist, not the order in which the work was done.
 */
const doneIn = ({ completions }: Round, { workItems }: (typeof stages)[number]) =>
  workItems.flatMap(({ id, name }) =>
    completions.filter(one => one.workItemId === id).map(({ createTime }) => ({ name, createTime })),
  )

function serveStages(book: EarlierBook) {
  const { market } = book
  const { api, audience } = market
  const roundToRead = (id: Id, { member }: Call) => roundOf(book, customerToRead(market, id, member))

  /** Changes a round, unless its work is finished. */
  function changeOpenRound(id: Id, { member }: Call, change: (round: Round) => Partial<Round>) {
    // The right to change the customer is checked first, then the state of the round, and `change`
    // runs last with its own refusals.
    const customer = customerToChange(market, id, member)
    const round = roundOf(book, customer)
    refuseUnless(!round.finishTime, '阶段工作已完成，请开启新阶段')
    changeRound(book, customer, change(round))
  }

  serve(api.stageStatistics, audience, ({ id }, call) => {
    const round = roundToRead(id, call)
    const stageSort = currentOf(round)
    const workItemNum = stages[stageSort - 1].workItems.length
    return { stageSort, remainTime: daysIn(round, stageSort), workItemNum }
  })
  serve(api.workStatisticsData, audience, ({ id }, { member }) =>
    countsOf(market, customerToRead(market, id, member)),
  )
  serve(api.customerWorkItem, audience, ({ customerId }, call) => {
    const round = roundToRead(customerId, call)
    return stages.map((stage, place) => ({ ...stage, remainTime: daysIn(round, place + 1) }))
  })
  serve(api.workCompletions, audience, ({ customerId }, call) => roundToRead(customerId, call).completions)

  serve(api.markWorkItem, audience, ({ id, workItemId, isDone }, call) =>
    changeOpenRound(id, call, ({ completions }) => {
      // An item of another stage than the current one can be marked too; it just has to exist.
      const isKnown = stages.some(({ workItems }) => workItems.some(one => one.id === workItemId))
      refuseUnless(isKnown, '工作项不存在')
      // Taking the item out before adding it again keeps it from being listed twice. An item that
      // was done already keeps its first createTime.
      const others = completions.filter(one => one.workItemId !== workItemId)
      const own = completions.find(one => one.workItemId === workItemId) ?? {
        workItemId,
        createTime: nowText(),
      }
      return { completions: isDone ? [...others, own] : others }
    }),
  )

  serve(api.changWorkStage, audience, ({ id, stageSort }, call) =>
    changeOpenRound(id, call, round => {
      const current = currentOf(round)
      // This comes before the step rule so that a stage beyond the sixth gets its own message,
      // from whichever stage it is asked.
      refuseUnless(stageSort <= stages.length, '已经是最后一个阶段')
      // The lookup refuses stage 0, which is just one step from the first and would pass by
      // distance alone.
      refuseUnless(stages[stageSort - 1] && Math.abs(stageSort - current) <= 1, '每次只能移动一个阶段')
      // Going from stage 3 to 2 needs stage 3 to have no done items. Work done in other stages
      // doesn't matter.
      refuseUnless(
        stageSort >= current || !doneIn(round, stages[current - 1]).length,
        '请取消所有已完成的工作',
      )
      // Moves are added and not replaced, since daysIn needs each stay, including returns to an
      // earlier stage.
      return { moves: [...round.moves, { stageSort, time: nowText() }] }
    }),
  )

  serve(api.competFinish, audience, ({ id }, call) =>
    changeOpenRound(id, call, ({ completions }) => {
      refuseUnless(completions.length, '请至少选择一个工作项')
      return { finishTime: nowText() }
    }),
  )

  serve(api.historyWork, audience, ({ id }, { member }) => {
    const customer = customerToChange(market, id, member)
    refuseUnless(roundOf(book, customer).finishTime, '请先完成阶段工作')
    // Filing the old round before the new one is inserted keeps the customer at one open round at
    // most.
    changeRound(book, customer, { isFiled: true })
    book.rounds.insert(newRound(customer.id, nowText()))
  })
}

function serveHistory({ market, rounds }: EarlierBook) {
  const { api, audience } = market

  /** A customer's filed rounds, the latest first. */
  function filedRounds(id: Id, { member }: Call) {
    const customer = customerToRead(market, id, member)
    // The new round is inserted after the old one is filed, so reversing the stored order puts the
    // latest first. The code made from the round's id is what links the rows of the three history
    // lists.
    const found = rounds.where('customerId', customer.id).filter(one => Boolean(one.isFiled))
    return found.toReversed().map(round => ({ ...round, code: `S${round.id}` }))
  }

  serve(api.historyWorkItem, audience, ({ id }, call) =>
    filedRounds(id, call).map(round => ({
      time: (round.finishTime ?? round.startTime).slice(0, 10),
      code: round.code,
      history: stages
        .map(stage => ({ name: stage.name, workItems: doneIn(round, stage) }))
        .filter(one => one.workItems.length),
    })),
  )

  serve(api.customerDemand, audience, ({ customerId }, call) =>
    filedRounds(customerId, call).flatMap(({ code, findings }) => {
      // Competitors have their own list, and procurements are added back below with buyNum as a
      // number.
      const demand = omit(findings, ['competitiveness', 'procurements'])
      const procurements = (findings.procurements ?? []).map(one => ({ ...one, buyNum: Number(one.buyNum) }))
      // A round without any demand gives an empty array, which flatMap drops. One with nothing but
      // competitors is therefore missing here and shows up in the competitors' list.
      return procurements.length || Object.values(demand).some(isNotEmpty)
        ? { code, ...demand, procurements }
        : []
    }),
  )

  // Paging comes after the rounds are flattened, so a page counts competitors and not rounds.
  serve(api.competitiveness, audience, ({ customerId, ...page }, call) =>
    pageOf(
      filedRounds(customerId, call).flatMap(({ code, findings: { competitiveness = [] } }) =>
        competitiveness.map(one => ({ ...one, code })),
      ),
      page,
    ),
  )
}

for (const book of earlierBooks) {
  serveStages(book)
  serveHistory(book)
}
