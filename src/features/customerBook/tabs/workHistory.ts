/*
 * Turns a customer's demands, procurements and competitors into rows of icon, label, value and
 * fallback. Codes are translated by the `Translate` function that the caller passes in, so nothing
 * here loads a dictionary or keeps state. Rows are made even when their value is missing, which
 * leaves it to the fallback to fill the gap; only the reasons for a weaker position come and go
 * with the data.
 */
import type { Component } from 'vue'
import { isWeaker, type Competitor, type DemandRecord } from '@/api/customerBook'
import IconSettings from '~icons/lucide/badge-check'
import IconBanknote from '~icons/lucide/banknote'
import IconCalendar from '~icons/lucide/calendar'
import IconClock from '~icons/lucide/calendar-clock'
import IconCard from '~icons/lucide/credit-card'
import IconMore from '~icons/lucide/ellipsis'
import IconPeople from '~icons/lucide/handshake'
import IconDemand from '~icons/lucide/message-square'
import IconRoute from '~icons/lucide/route'
import IconReason from '~icons/lucide/trending-down'
import IconTruck from '~icons/lucide/truck'
import IconBudget from '~icons/lucide/wallet'
import IconWeight from '~icons/lucide/weight'
import IconProcess from '~icons/lucide/workflow'

/** A row in the history of a customer's sales work. */
export interface HistoryRow {
  icon: Component
  /**
   * The row with a competitor's name goes without one.
   */
  label?: string
  value?: string | number
  /** Shown for a missing value. */
  fallback: string
}

/**
 * The constant tuple is also the type of the first argument of `Translate`, so a row can't ask for
 * a dictionary that isn't listed here.
 */
export const historyDictionaries = [
  'line_operated',
  'overload',
  'payment_method',
  'product_competitiveness',
  'intentionTruck',
] as const

/** Gives a code its text, by the name of its dictionary. */
export type Translate = (dictionary: (typeof historyDictionaries)[number], code: unknown) => string

/**
 * The buying time comes from the first procurement alone and is cut at the first space, so
 * '2026-03-01 00:00:00' gives '2026-03-01'. Without procurements or a time, the optional chain
 * ends in undefined and the fallback applies.
 */
export const demandRows = (demand: DemandRecord, textOf: Translate): HistoryRow[] => [
  {
    icon: IconRoute,
    label: '主要运营路线',
    value: textOf('line_operated', demand.lineOperated),
    fallback: '暂无主要运营路线',
  },
  { icon: IconWeight, label: '是否超载', value: textOf('overload', demand.overload), fallback: '暂无' },
  {
    icon: IconCard,
    label: '付款方式',
    value: textOf('payment_method', demand.paymentMethod),
    fallback: '暂无',
  },
  { icon: IconProcess, label: '采购流程', value: demand.purchasingProcess, fallback: '暂无' },
  { icon: IconDemand, label: '采购诉求', value: demand.purchaseDemands, fallback: '暂无' },
  { icon: IconBudget, label: '采购预算', value: demand.purchaseBudget, fallback: '暂无' },
  { icon: IconClock, label: '交期诉求', value: demand.deliveryDemands, fallback: '暂无' },
  { icon: IconMore, label: '其他诉求', value: demand.otherDemands, fallback: '暂无' },
  {
    icon: IconCalendar,
    label: '预计购车时间',
    value: demand.procurements?.[0]?.predictBuyTime?.split(' ')[0],
    fallback: '暂预计购车时间',
  },
]

/**
 * Gives two rows for each procurement, model before number, so three procurements make six rows. A
 * demand without procurements gives an empty list, not a fallback.
 */
export const procurementRows = (demand: DemandRecord, textOf: Translate, modelLabel = '车型'): HistoryRow[] =>
  (demand.procurements ?? []).flatMap(({ predictBuyCarId, buyNum }) => [
    {
      icon: IconTruck,
      label: modelLabel,
      value: textOf('intentionTruck', predictBuyCarId),
      fallback: '暂无',
    },
    { icon: IconMore, label: '购车数量', value: buyNum, fallback: '暂无' },
  ])

/**
 * Each entry holds a field prefix, the name used in the label and its fallback, the label of the
 * reason, the fallback of the reason, and the icon. The prefix must fit the competitor's field
 * names: 'product' leads to `productCompetitiveness` and `productCompetitivenessReason`. `as
 * const` keeps the prefixes literal, so that the compiler can check those names.
 */
const strengths = [
  ['product', '产品', '产品竞争较弱原因', '暂无相比其他产品竞争力较弱原因', IconTruck],
  ['service', '服务方案', '服务方案较弱原因', '暂无相比其他服务方案竞争力较弱原因', IconSettings],
  ['financial', '金融方案', '金融方案较弱原因', '暂无相比金融方案竞争力较弱原因', IconBanknote],
  ['customer', '客户关系', '客户关系竞争较弱原因', '暂无相比客户关系竞争力较弱原因', IconPeople],
] as const

/** A reason is told only where the competitor is the stronger one. */
export const competitorRows = (competitor: Competitor, textOf: Translate): HistoryRow[] => [
  { icon: IconTruck, value: competitor.competitivenessName, fallback: '暂无竞品名称' },
  ...strengths.flatMap(([field, name, reasonLabel, noReason, icon]): HistoryRow[] => {
    const strength = competitor[`${field}Competitiveness`]
    // One row for the strength, and a second for the reason if `isWeaker` holds for the raw code.
    // With the name and the closing row, a competitor therefore has six to ten rows.
    return [
      {
        icon,
        label: `${name}竟争力(相比Korvel产品)`,
        value: textOf('product_competitiveness', strength),
        fallback: `暂无${name}竞争力(相比Korvel产品)`,
      },
      ...(isWeaker(strength)
        ? [
            {
              icon: IconReason,
              label: reasonLabel,
              value: competitor[`${field}CompetitivenessReason`],
              fallback: noReason,
            },
          ]
        : []),
    ]
  }),
  {
    icon: IconMore,
    label: '其他',
    value: competitor.otherCompetitivenessReason,
    fallback: '暂无其他较弱产品及原因',
  },
]
