import { expect, test } from 'vitest'
import type { VisitRecord } from '@/api/visits'
import { blankVisit, emptyAddress } from '@/features/visits/visitRecord'
import { firstWrong } from '@/utils/checks'
import { flatStepChecks, goalResultChecks, nextVisitChecks, summaryChecks, type FlatVisit } from './rules'

const answered = [{ goal: '试驾', flag: 0, feedBack: ' ' }]
const letters = (count: number) => '字'.repeat(count)
const summary = (parts: Partial<VisitRecord['visitedRemarkMap']>) => ({
  visitedRemarkMap: { ...blankVisit().visitedRemarkMap, ...parts },
})

test.each<[typeof goalResultChecks, Partial<VisitRecord>, string?]>([
  [goalResultChecks, { goalList: [{ goal: '试驾', flag: '1' }, { goal: '报价' }] }, '请输入结果与反馈'],
  [goalResultChecks, { goalList: answered }, '请选择是否有收获'],
  [goalResultChecks, { goalList: answered, harvestFlag: '1' }, '请输入收获内容'],
  [goalResultChecks, { goalList: answered, harvestFlag: '0' }],
  [nextVisitChecks, { nextVisit: 0 }],
  [nextVisitChecks, { nextVisit: -1, nextVisitGoalList: [{ goal: '' }] }, '请填写目的'],
  [nextVisitChecks, { nextVisit: 1, nextVisitGoalList: [{ goal: '试驾' }] }, '请选择拜访方式'],
  [nextVisitChecks, { nextVisit: 1, nextVisitType: '2' }, '填写计划拜访内容'],
  [nextVisitChecks, { nextVisit: 1, nextVisitType: 2, nextPlanResult: '回访' }],
  [summaryChecks, {}, '请填写至少一项拜访总结'],
  [summaryChecks, summary({ other: ' '.repeat(20) })],
  [
    summaryChecks,
    summary({ productProblem: letters(30), futureOrder: letters(19) }),
    '未来订单描述不少于20字',
  ],
])('a card of versions 1 and 2 tells the first thing that is wrong (%#)', (checks, visit, complaint) =>
  expect(firstWrong(checks({ ...blankVisit(), ...visit }))).toBe(complaint),
)

const [nowhere, there] = [emptyAddress(), { ...emptyAddress(), provinceName: '浙江省', address: '东门' }]
const truck = (predictBuyCarId: string, buyNum: string) => ({
  predictBuyCarId,
  predictBuyCarName: '',
  buyNum,
})

test.each<[Partial<FlatVisit>, string?]>([
  [
    { status: 0, points: { plan: nowhere, depart: nowhere, start: nowhere, end: nowhere } },
    '请选择目的地省市区',
  ],
  [{ status: 0, planResult: '' }, '简要描述拜访计划内容'],
  [{ status: 0 }],
  [{ status: 1 }, '请选择开始拜访地区详省市区'],
  [{ status: 1, visitType: '3' }, '请选择购车意愿'],
  [{ status: 2, buyWill: 0 }],
  [{ status: 2, buyWill: 1, visitResults: [truck('', '1'), truck('KT6', '0')] }, '请填写正确的购车数量'],
  [{ status: 2, buyWill: 1, visitResults: [truck('KT6', ''), truck('', '')] }, '请选择用户意向车型'],
])('a flat visit tells what keeps it from its step (%#)', (changes, complaint) => {
  const points = { plan: there, depart: there, start: nowhere, end: there }
  const visit = { visitType: '1', planResult: '回访', buyWill: -1, predictBuyTime: 1, points, ...changes }
  expect(firstWrong(flatStepChecks(visit as FlatVisit))).toBe(complaint)
})
