/*
 * These tests pin the exact wording and order of the lines that `linesOf` gives for a past visit.
 * Each case is a partial visit, completed by `textOf`, which also flattens every line to one
 * string so that the expected list reads like the screen.
 */
import { expect, test } from 'vitest'
import type { PastVisit } from '@/api/customerBook'
import { linesOf } from './visitLines'

/**
 * The case is spread last, so it can override version 2 and visit type 1. Joining without a
 * separator turns a heading with no value into its bare label.
 */
const textOf = (visit: Partial<PastVisit>) =>
  linesOf({ version: 2, endVisitTime: '', visitType: 1, ...visit }).map(line => line.join(''))

const truck = { predictBuyCarId: 'K', predictBuyCarName: 'KT6', buyNum: 2 }
/**
 * With flag 1 the trucks and the buying time are told. The case that sets it to 0 expects neither.
 */
const wish = { intentionTruckRef: [truck], predictBuyTime: '2026-03', demandFlag: 1 as const }

test.each<[string, Partial<PastVisit>, string[]]>([
  ['a visit without findings', { visitedRemarkMap: undefined }, []],
  [
    'the first form',
    {
      version: 1,
      intention: wish,
      goalList: [{ goal: '看车', feedBack: '满意' }],
      nextStepsContent: '报价',
    },
    [
      '车型：KT6',
      '数量：2',
      '预计购车时间：2026-03',
      '目的：看车',
      '结果与反馈：满意',
      '下一步措施：\u00a0\u00a0报价',
      '暂无拜访内容',
    ],
  ],
  [
    'the first form with several of each, and a closed requirement',
    {
      version: 1,
      intention: { ...wish, demandFlag: 0 },
      goalList: [{ goal: '看车' }, { goal: '谈价' }],
      visitedRemark: '顺利',
    },
    ['目的1：看车', '目的2：谈价', '今日拜访总结：顺利'],
  ],
  [
    'a later form',
    {
      goalList: [{ goal: '看车' }, { goal: '谈价' }],
      harvest: '试驾',
      visitedRemarkMap: { visitedRemark: '顺利', other: '无' },
    },
    ['目的：看车、谈价', '收获：试驾', '今日拜访总结', '其他：无'],
  ],
  [
    'its second kind of visit',
    { visitType: 2, visitedRemarkMap: { visitedRemark: '顺利' } },
    ['今日拜访总结：顺利'],
  ],
])('tells %s', (_, visit, lines) => expect(textOf(visit)).toEqual(lines))
