/*
 * Builds the leads with which the demo stores start. Small functions such as `followed`, `failed`
 * and `won` make drafts that hold just what differs from a blank lead. `leadsOf` collects the
 * drafts of one store and adds store and place, and `demoLeads` numbers them all and fills in
 * names, phones and times. Times are counted back from the clock at the moment of the call, so the
 * data looks recent whenever it is seeded.
 */
import { range } from 'es-toolkit'
import { stages, stepQuestions, type StepFields } from '@/api/digitalMarketing/leads'
import { hotlineChannel, levels } from '@/api/digitalMarketing/options'
import { recommendChannel } from '@/api/digitalMarketing/recommend'
import { revisitTypes, type VisitType } from '@/api/digitalMarketing/revisits'
import { cast } from '@server/core/cast'
import { inDays, now } from '@server/core/clock'
import { blankLead, callingDay, type Lead, type Revisit, type Transfer } from './lead'
import { consultantsOf, stores, type Store } from './stores'

/**
 * In milliseconds, like the clock's own times. `daysAgo` also takes a negative number, which gives
 * a time to come.
 */
const minute = 60_000
const daysAgo = (days: number) => now() - days * 24 * 60 * minute
/** The value at this place, as if the list went on from the start. */
const cycle = <T>(values: ArrayLike<T>, index: number) => values[index % values.length]

/**
 * With 23 surnames and 17 given names, counting through both lists by the same index gives 391
 * different pairs before one comes again.
 */
const surnames = '马高林郑胡罗曾彭蒋韩董袁潘杜程魏丁任姚卢钟谭陶'
const givenNames =
  '建国 志远 海波 庆丰 大伟 永强 德胜 立新 春生 卫东 金龙 宝山 国栋 文斌 长顺 俊峰 学军'.split(' ')
const remarks = ['跑长途煤炭，关心油耗', '想置换旧车，等报价', '下周到店看车', '在比较两家的金融方案']

/**
 * The names of province and city are written out for two stores and have to fit the first area
 * each store manages. The province's id is the start of the city's: 3301 gives 33.
 */
const placeIn = (store: Store) => {
  const [province, city] = store === stores[0] ? ['浙江省', '杭州市'] : ['江苏省', '南京市']
  const [{ cityId }] = store.manageAreaList
  return {
    registrationProvince: cityId.slice(0, 2),
    registrationProvinceName: province,
    registrationCity: cityId,
    registrationCityName: city,
  }
}

const { firstCall, wechat, product, secondCall, proposal, closing, signed } = stages

/** The number of questions that a lead at each stage has answered, and the fields that the step before has filled. */
const progress: Record<number, [answered: number, found: StepFields]> = {
  [wechat]: [1, { firstCallWay: 1, buyCarForSelf: 1, defineTag: '老乡介绍*,*下午方便' }],
  [product]: [4, { wechatNo: '13500241234' }],
  [secondCall]: [4, { workingConditionId: '1,2', focusTagId: '1,2', haveTastingOfficer: 0 }],
  [proposal]: [7, { secondCallWay: 1, coreResistancePoint: '油耗,服务网点', haveOldCustomer: 1 }],
  [closing]: [9, { haveBuyTrailer: 0, haveBuyInsurance: 1 }],
  [signed]: [13, { orderPhone: '13500241234' }],
}

/** The fields in which a demo lead differs from a blank one. */
type Draft = Partial<Lead>

/** A lead that has come to this stage, and is called next in so many days. */
function followed(stage: number, days = 0): Draft {
  // Number keys are listed in ascending order, so the last step passed is the furthest one. A lead
  // at `proposal` passes the steps up to that one and has the details of all of them.
  const passed = Object.entries(progress).flatMap(([from, step]) => (stage >= Number(from) ? [step] : []))
  // The numbers in `progress` are totals, not additions: at `proposal` the first 7 questions are
  // answered. A lead at `firstCall` has passed no step and answered none.
  const answered = stepQuestions.slice(0, passed.at(-1)?.[0] ?? 0)
  // Stages lie ten apart, so neighbouring stages get neighbouring values: 30 gives 3, and with it
  // LEVEL_1, model 200 and the fourth remark.
  const turn = Math.floor(stage / 10)
  // `stageSince` has to follow `blankTimes`, which would set it to eight days ago, the day the
  // lead came in.
  return {
    stage,
    nextCall: callingDay(days),
    intention: {
      intentionLevel: stage > firstCall ? cycle(['LEVEL_1', 'LEVEL_5', 'LEVEL_2'], turn) : levels.undecided,
      ...(stage > wechat && { intentionCarType: cycle(['200', '200,203', '202'], turn), intentionCarNum: 2 }),
      ...(stage > proposal && { purchaseMethod: '低息' }),
    },
    details: Object.assign({}, ...passed.map(([, found]) => found)),
    answers: { phoneConnection: 0, ...Object.fromEntries(answered.map(question => [question, 1])) },
    notes: [
      { at: daysAgo(6), text: '电话联系，了解购车需求' },
      { at: daysAgo(2), text: cycle(remarks, turn) },
    ],
    ...blankTimes(daysAgo(8)),
    stageSince: daysAgo(2),
    firstCalled: daysAgo(6),
  }
}

const blankTimes = (at: number) => ({ created: at, issued: at, assigned: at, stageSince: at })
/**
 * Has no times of its own and so keeps those that `demoLeads` works out.
 */
const fresh = (): Draft => ({ stage: stages.assigned, nextCall: callingDay() })
/**
 * A lead that came two days ago and was to be called on that day.
 */
const uncalled = (): Draft => ({ ...fresh(), ...blankTimes(daysAgo(2)), nextCall: callingDay(-2) })
const byHotline = (draft: Draft): Draft => ({ ...draft, channel: hotlineChannel })

/**
 * What follows `followed` overrides it, and `nextCall` must be named to be cleared. `failed(20)`
 * came in 28 days ago, was given up 20 days ago and has the reason FAIL_5, as 20 % 8 + 1 is 5.
 */
const failed = (days: number): Draft => ({
  ...followed(wechat),
  ...blankTimes(daysAgo(days + 8)),
  stage: stages.failed,
  stageBefore: wechat,
  stageSince: daysAgo(days),
  nextCall: undefined,
  intention: { intentionLevel: levels.none, failReason: `FAIL_${(days % 8) + 1}` },
  notes: [{ at: daysAgo(days), text: '近期不考虑购车' }],
})

/**
 * `days` counts from today, and a negative number means the revisit is past its day. A remark
 * marks it as made on the due day, so it belongs with past days: -2 gives a call two days ago.
 */
const revisit = (visitType: VisitType, days: number, remark?: string): Revisit => ({
  visitType,
  due: inDays(days),
  calls: remark ? [{ visitType, phoneConnected: 1, evaluation: 1, remark, at: daysAgo(-days) }] : [],
})
const won = (...revisits: Revisit[]): Draft => ({ ...followed(stages.won), nextCall: undefined, revisits })
const firstDone = () => revisit(revisitTypes.first, -2, '车辆运行正常，对油耗满意')

/**
 * Takes the first other store as the target, which is unambiguous as long as there are two.
 */
function transfer(state: Transfer['state'], memberId: number, from: Store): Draft {
  const to = stores.find(one => one !== from)!
  const before = placeIn(from)
  const after = placeIn(to)
  return { transfers: [{ memberId, from: from.id, to: to.id, before, after, state, at: daysAgo(1) }] }
}

/** The demo leads of a member. 陈立 has some in every state, the others a few. */
const draftsOf = (memberId: number, store: Store): Draft[] => [
  fresh(),
  byHotline(fresh()),
  followed(product),
  followed(proposal, 3),
  followed(wechat, -1),
  failed(20),
  won(revisit(revisitTypes.first, 3)),
  { ...followed(wechat, 2), ...transfer('waiting', memberId, store) },
  ...(memberId === cast.salesperson.memberId
    ? [
        ...range(10).map(fresh),
        ...[firstCall, wechat, secondCall, proposal, closing, signed].map(stage => followed(stage)),
        uncalled(),
        byHotline(followed(product, 2)),
        byHotline({ ...followed(secondCall, 4), chatRecord: '已回电，客户约周末到店' }),
        ...[2, 8, 45, 120, 220].map(failed),
        won(revisit(revisitTypes.first, -3)),
        won(firstDone(), revisit(revisitTypes.second, 5)),
        won(firstDone(), revisit(revisitTypes.second, -1)),
        won(firstDone(), revisit(revisitTypes.second, -1, '已做首保，愿意介绍朋友')),
      ]
    : []),
]

function leadsOf(store: Store): Draft[] {
  const other = stores.find(one => one !== store)!
  // At least two consultants are needed, because the second one gets the leads at the end of this
  // list.
  const people = consultantsOf(store).map(one => one.id)
  // The transfer starts at the other store, in the name of its first member, and so leads to this
  // one. It replaces transfers that the draft had.
  const handedOn = (draft: Draft) => ({ ...draft, ...transfer('agreed', other.memberIds[0], other) })
  return [
    ...range(store === stores[0] ? 11 : 5).map(() => ({})),
    byHotline({}),
    handedOn({}),
    ...people.flatMap(ownerId => draftsOf(ownerId, store).map(draft => ({ ...draft, ownerId }))),
    ...[fresh(), followed(secondCall, 2), won(revisit(revisitTypes.first, 6)), failed(12)].map(draft => ({
      ...handedOn(draft),
      ownerId: people[1],
    })),
  ].map(draft => ({ ...draft, storeId: store.id, place: placeIn(store) }))
}

/** The demo leads. A lead's place in the list is also the id of its order, if it has one. */
export const demoLeads = () =>
  stores.flatMap(leadsOf).map((draft, index) => {
    // Between 40 and 519 minutes ago: index 0 gives 40, index 21 gives 43. Even the newest lead
    // was therefore assigned, 25 minutes after it came, in the past.
    const created = now() - (40 + ((index * 23) % 480)) * minute
    // The draft comes last, so its times, channel and stage win over the general ones. As name,
    // phone and order follow from the index, a draft added in the middle changes those of all
    // later leads.
    return {
      ...blankLead(created),
      assigned: draft.ownerId && created + 25 * minute,
      name: cycle(surnames, index) + cycle(givenNames, index),
      phone: String(13_600_240_000 + index * 37),
      channel: cycle(['CLUE_5', 'CLUE_1', recommendChannel, 'CLUE_3'], index),
      orderIds: draft.stage === stages.won ? [index + 1] : [],
      ...draft,
    } as Lead
  })
