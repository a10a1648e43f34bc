import { isEmpty } from '@/utils/form'

type Score = number | string | null | undefined

/** The grades, the best first. */
export const grades = [
  { colorValue: '#ff00ff', text: '卓越' },
  { colorValue: '#0000fe', text: '优秀' },
  { colorValue: '#00e500', text: '良好' },
  { colorValue: '#ffc000', text: '合格' },
  { colorValue: '#fe0000', text: '不合格' },
]
const noGrade = { colorValue: '', text: '' }

/** The lowest score for each of the first four grades, by indicator. */
export const cutPoints = {
  total: [85, 80, 65, 45],
  result: [37, 35, 25, 0.01],
  orderCountScore: [13, 12, 8, 0.01],
  deliverCountScore: [17, 12, 10, 0.01],
  targetCustomerDeliverCoverageRateScore: [7, 5, 3, 0.01],
  targetCustomerDeliverAchieveScore: [8, 6, 4, 0.01],
  process: [48, 45, 40, 35],
  plan: [20, 19, 17, 15],
  visitTargetCustomerCoverageRateScore: [5, 4.5, 4, 3],
  targetCustomerVisitCountArchiveRateScore: [5, 4.5, 4, 3],
  targetCustomerEnergyRateScore: [10, 10, 9, 9],
  execute: [14, 12, 10, 9],
  visitDecisionTypeCountScore: [5, 4, 3.5, 3],
  visitWriteCompleteCountScore: [4.5, 4, 3, 3],
  visitWriteValidCountScore: [4.5, 4, 3.5, 3],
  diligence: [14, 14, 13, 11],
  validVisitTimeScore: [10, 10, 9, 8],
  workTagCountScore: [4, 4, 4, 3],
  totalV4: [80, 65, 50, 30],
  resultV4: [42.5, 40, 32.5, 22.5],
  planV4: [17, 16, 13, 9],
  processV4: [25.5, 24, 19.8, 13.5],
}
export type Indicator = keyof typeof cutPoints

/** The grade of a score. Diligence only gets the best one with `mayExcel`, for visits on holidays. */
export function scoreToObj(score: Score, key: Indicator, mayExcel?: unknown) {
  const cuts: number[] | undefined = cutPoints[key]
  if (score === undefined || score === null || !cuts) return noGrade
  const missed = cuts.filter(cut => !(Number(score) >= cut)).length
  return grades[key === 'diligence' && !mayExcel ? Math.max(1, missed) : missed]
}

/** The scale of a profile's total. Its best level has a colour of its own. */
export const SCORE_LEVELS = grades.map(({ text, colorValue }, place) => ({
  text,
  min: cutPoints.total[place] ?? -Infinity,
  color: place ? colorValue : '#D8218C',
}))

export const CATEGORY_COLOR = { result: '#fe0000', plan: '#00e500', process: '#0000fe' }

export const scoreToLevel = (score: Score): { text: string; color: string } =>
  isEmpty(score) ? { text: '', color: '' } : SCORE_LEVELS.find(({ min }) => (Number(score) || 0) >= min)!

export const scoreToColor = (score: Score) => scoreToLevel(score).color || SCORE_LEVELS[0].color

export function itemScoreColor(score: Score) {
  if (isEmpty(score)) return '#333333'
  return Number(score) >= 80 ? '#00e500' : Number(score) >= 45 ? '#ffc000' : '#fe0000'
}

/** Some grade colours are too bright to be read on white. Text takes a darker shade of them. */
const inks: Record<string, string> = {
  '#ff00ff': '#b300b3',
  '#00e500': 'var(--green)',
  '#ffc000': 'var(--amber)',
  '#fe0000': 'var(--red)',
}
export const inked = (color: string) => ({ color: inks[color] ?? color })
