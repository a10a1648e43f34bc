/*
 * Turns a server portrait into what the chart and the table show, and formats scores, hours and
 * errors. The position code selects a set of indicators, whose keys are matched against the
 * server's labels to get the scores. The same sector objects then serve twice, in chart order and
 * in table order. Within each position the weights add up to 100.
 */
import { messageOf, type ServerError } from '@/api/operation'
import type { ServicePortrait } from '@/api/serviceStation/serviceProfile'
import { isEmpty } from '@/utils/form'

/** An indicator of the server whose label contains `key`. */
type Indicator = [
  key: string,
  tag: string,
  shortName: string,
  weight: number,
  table?: 'time' | 'work' | 'accessory',
]

/** The indicators stand in the order of the chart; `order` is that of the table. */
const positions: Partial<Record<string, { name: string; indicators: Indicator[]; order: string[] }>> = {
  2: {
    name: '服务总',
    indicators: [
      ['销售', '车辆销售', '车辆销售', 5],
      ['满意度', '客户满意度', '客户满意度', 25],
      ['服务', '区域服务\n主任得分', '主任得分', 20],
      ['拜访', '客户拜访\n完成率', '拜访得分', 20],
      ['配件', '配件销售', '配件得分', 20],
      ['投诉', '客户投诉', '投诉得分', 10],
    ],
    order: ['服务', '配件', '拜访', '投诉', '销售', '满意度'],
  },
  3: {
    name: '服务主任',
    indicators: [
      ['区域', '区域直服\n人员得分', '区域直服', 40],
      ['配件', '配件销售额', '配件得分', 25],
      ['拜访', '拜访计划完\n成率', '拜访得分', 15],
      ['首保', '首保\n得分', '首保得分', 10],
      ['技改', '技改\n完成率', '技改得分', 10],
    ],
    order: ['区域', '配件', '拜访', '首保', '技改'],
  },
  4: {
    name: '工程师',
    indicators: [
      ['时长', '时长', '时长得分', 15, 'time'],
      ['满意度', '客户满意度', '满意度', 20, 'work'],
      ['配件', '配件销售额', '配件得分', 20, 'accessory'],
      ['按时到达', '按时到达率', '按时到达', 15, 'work'],
      ['按时完工', '按时完工率', '按时完工', 15, 'work'],
      ['索赔及时', '索赔及时率', '索赔及时', 15, 'work'],
    ],
    order: ['时长', '配件', '满意度', '按时到达', '按时完工', '索赔及时'],
  },
}

/**
 * Must stay sorted from high to low, because the first row that fits is taken. The legends repeat
 * the limits as text and have to change with them.
 */
export const scoreColours = [
  { least: 90, colour: '#0372c0', legend: '蓝色 ≥ 90分' },
  { least: 80, colour: '#03b152', legend: '90分 ＞ 绿色 ≥ 80分' },
  { least: 70, colour: '#ed7f31', legend: '80分 ＞ 橙色 ≥ 70分' },
  { least: -Infinity, colour: '#ff0301', legend: '红色 ＜ 70分' },
]
/**
 * A score of 85 fails 90 and passes 80, so it is green. The last row takes any lower number, but
 * NaN would match none.
 */
export const colourOf = (score: number) => scoreColours.find(({ least }) => score >= least)!.colour

export function scoresOf({ positionCode, positionDesc, portraitItemList }: ServicePortrait) {
  // An unknown position code keeps the server's own description as its name and yields no sectors
  // or cells.
  const { name = positionDesc, indicators = [], order = [] } = positions[positionCode] ?? {}
  const sectors = indicators.map(([key, tag, shortName, weight, table]) => {
    // The first label that contains the key counts, so a key must be distinctive among the labels
    // of its position. An indicator without a match scores 0.
    const { score = 0, averageScore = 0 } = portraitItemList.find(({ label }) => label.includes(key)) ?? {}
    return { key, tag, shortName, weight, table, score, averageScore }
  })
  // Each key in a position's order must also be among its indicators, or the cell would be
  // undefined.
  return { name, sectors, cells: order.map(key => sectors.find(one => one.key === key)!) }
}

/**
 * Fractions of a minute are cut off before dividing: 90.7 becomes 90, which gives 1.50.
 */
export const hoursOf = (minutes?: string | number) =>
  isEmpty(minutes) ? '/' : (Math.trunc(Number(minutes)) / 60).toFixed(2)

/**
 * An empty cause falls through to the general message as well.
 */
export const failureOf = (error: unknown) =>
  (error as ServerError)?.causeMessage || messageOf(error, '网络超时')
