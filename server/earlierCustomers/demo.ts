/*
 * Builds the demo customer's annex and his two rounds of stages, one filed and one under way. Both
 * rounds come from one builder, which spreads moves and completed work a week apart from a given
 * start.
 */
import { demoCustomerId as customerId } from '@/api/earlierCustomers'
import type { Market } from '@server/marketing/customerBook/market'
import { timeOf } from '@server/marketing/demoVisits'
import { truckModels } from '@server/marketing/dictionaries'
import type { Annex, Round } from './kinds'
import { stages } from './stageTable'

/**
 * The customer has to be in the market already, otherwise reading his id throws.
 */
export const demoAnnexes = ({ customers }: Market): Annex[] => [
  {
    customerId: customers.get(customerId)!.id,
    wechatNum: 'wx_haiyun88',
    orgTrade: '1',
    orgPeopleNum: '2',
    orgSale: '2',
    sources: [
      { source: '4', bizId: 1 },
      { source: '5', referrerName: '周海明', referrerPhone: '13857102266', referrerTime: timeOf(90) },
    ],
  },
]

/** A round that has spent a week in each stage before the present one, and done its work. */
function roundUpTo(reached: number, daysAgo: number, nth: number): Round {
  // Counts forward from the start. With daysAgo 20, weeksOn(0) is timeOf(20), weeksOn(2) is
  // timeOf(6), and work done in the first stage falls on timeOf(16.5).
  const weeksOn = (weeks: number) => timeOf(daysAgo - 7 * weeks)
  const { modelCode, modelName } = truckModels[nth]
  return {
    customerId,
    startTime: weeksOn(0),
    moves: stages.slice(0, reached).map((_, place) => ({ stageSort: place + 1, time: weeksOn(place) })),
    completions: stages
      .slice(0, reached)
      .flatMap(({ workItems }, place) =>
        workItems.map(({ id }) => ({ workItemId: id, createTime: weeksOn(place + 0.5) })),
      ),
    findings: {
      lineOperated: String(1 + nth),
      overload: '0',
      paymentMethod: '3',
      purchasingProcess: '车队提报，总经理审批',
      purchaseDemands: '降低每公里成本',
      purchaseBudget: '300万元',
      deliveryDemands: '两个月内交付',
      procurements: [
        { predictBuyTime: weeksOn(12), predictBuyCarId: modelCode, predictBuyCarName: modelName, buyNum: 5 },
      ],
      competitiveness: [
        {
          competitivenessName: '宏途纯电牵引车',
          productCompetitiveness: '2',
          serviceCompetitiveness: '1',
          serviceCompetitivenessReason: '对方在当地有两家服务站',
          financialCompetitiveness: '3',
          customerCompetitiveness: '2',
        },
      ],
    },
  }
}

export function demoRounds(): Round[] {
  const present = roundUpTo(3, 20, 1)
  // The filed round's last work falls on timeOf(91.5), so finishing at timeOf(88) comes after it.
  // The present round loses its last completion and keeps five of six, which leaves its third
  // stage half done.
  return [
    { ...roundUpTo(6, 130, 0), finishTime: timeOf(88), isFiled: true },
    { ...present, completions: present.completions.slice(0, -1) },
  ]
}
