/*
 * Answers what the pages ask about the past work with a customer: stages passed, demands and
 * competitors. Each handler first gets the customer through readable, for the asking member, and
 * then builds one entry per snapshot. Past visits 0, 2 and 4 become snapshots 0, 1 and 2 with the
 * codes S1, S2 and S3, by which the three answers can be matched.
 */
import dayjs from 'dayjs'
import { now } from '@server/core/clock'
import { pageOf } from '@server/core/lists'
import { serve } from '@server/core/serve'
import { truckModels } from '@server/marketing/dictionaries'
import { readable, type Market } from './customers'

/**
 * The order of the keys counts, because a snapshot shows the stages from the first up to some
 * point.
 */
const stages = {
  了解客户: ['确认客户基本信息', '了解现有车辆'],
  需求确认: ['确认运营线路', '确认购车预算'],
  方案洽谈: ['提交车型方案', '提交金融方案'],
  签约: ['确认合同条款'],
}

/** Snapshots of the work with a customer: one for every second visit. Demo data, as no page writes them yet. */
const snapshotsOf = ({ visits }: Market, customer: { id: number }) =>
  visits
    .of(customer.id)
    .past.filter((_, nth) => nth % 2 === 0)
    .map(({ endVisitTime }, nth) => ({ time: endVisitTime.slice(0, 10), code: `S${nth + 1}`, nth }))

export function serveHistory(market: Market) {
  const { api, audience } = market

  // Snapshot 0 shows all four stages, snapshot 1 the first three, and so on.
  serve(api.historyWorkItem, audience, ({ id }, { member }) =>
    snapshotsOf(market, readable(market, id, member)).map(({ time, code, nth }) => ({
      time,
      code,
      history: Object.entries(stages)
        .slice(0, 4 - nth)
        .map(([name, items]) => ({ name, workItems: items.map(item => ({ name: item, createTime: time })) })),
    })),
  )

  serve(api.customerDemand, audience, ({ customerId }, { member }) =>
    snapshotsOf(market, readable(market, customerId, member)).map(({ code, nth }) => ({
      code,
      lineOperated: 1 + nth,
      overload: 0,
      paymentMethod: 3,
      purchasingProcess: '车队提报，总经理审批',
      purchaseDemands: '降低每公里成本',
      purchaseBudget: '300万元',
      deliveryDemands: '两个月内交付',
      procurements: [
        {
          predictBuyTime: dayjs(now()).add(2, 'month').format('YYYY-MM-DD HH:mm:ss'),
          predictBuyCarId: truckModels[nth].modelCode,
          buyNum: 5,
        },
      ],
    })),
  )

  // The customer's id is split off, so that the rest of the query serves as paging.
  serve(api.competitiveness, audience, ({ customerId, ...page }, { member }) =>
    pageOf(
      snapshotsOf(market, readable(market, customerId, member)).map(({ code }) => ({
        code,
        competitivenessName: '宏途纯电牵引车',
        productCompetitiveness: 2,
        serviceCompetitiveness: 1,
        serviceCompetitivenessReason: '对方在当地有两家服务站',
        financialCompetitiveness: 3,
        customerCompetitiveness: 2,
      })),
      page,
    ),
  )
}
