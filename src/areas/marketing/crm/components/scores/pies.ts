/*
 * Turns a person's scores into chart options for one family of scores: a disc with the family's
 * score, and around it a ring with a segment for each item. `pieOf` does this for every kind of
 * pie, and asks the given `PieKind` for segments, colours and letter sizes. The width of a segment
 * is the item's fixed weight, so scores change only colours and texts. The same items are also put
 * into a sentence, `inWords`.
 */
import type { Family, ProfileItem, ProfileScores } from '@/api/marketing/scores'
import { scoreToColor, scoreToObj } from './grades'

const familyNames: Record<Family, string> = { result: '结果', plan: '计划', process: '过程' }

/**
 * `field` names the score to read. `labelAngle` turns the label in degrees and has to suit the
 * segment's place, so changed weights or order call for new angles.
 */
type Segment = [name: string, weight: number, field: ProfileItem, labelAngle: number]
type Rings = Record<Family, Segment[]>

/**
 * Profiles and role models keep market position and share under different fields. The weights are
 * the same for both.
 */
const resultRing = (position: ProfileItem, share: ProfileItem): Segment[] => [
  ['发车数量', 20, 'deliverCountScore', -40],
  ['计划准确性', 15, 'planAccuracyScore', 0],
  ['过程准确性', 15, 'processAccuracyScore', 33],
  ['市场地位', 25, position, -40],
  ['市占率', 25, share, 45],
]

const profileRings: Rings = {
  result: resultRing('marketPositionTargetScore', 'marketShareTargetScore'),
  plan: [
    ['台量目标', 20, 'volumeTargetScore', -40],
    ['市场地位目标', 20, 'marketPositionTargetScore', 0],
    ['市占率目标', 26, 'marketShareTargetScore', -15],
    ['产品类别', 9, 'productCategoryScore', 10],
    ['大订单占比', 15, 'largeOrderRatioScore', 55],
    ['客户数量', 10, 'customerQuantityScore', 25],
  ],
  process: [
    ['信息覆盖率', 25, 'informationCoverageScore', -45],
    ['竞争战胜率', 25, 'competitiveVictoryRateScore', 40],
    ['拜访有效性', 20, 'visitEffectivenessScore', -40],
    ['计划相关性', 10, 'targetAndPlanScore', 0],
    ['勤奋度', 10, 'diligenceScore', 56],
    ['及时性', 10, 'timelinessScore', 25],
  ],
}

/**
 * Differs from the profile rings in the result family alone.
 */
const benchmarkRings: Rings = {
  ...profileRings,
  result: resultRing('marketPositionScore1', 'marketShareScore1'),
}

/** The rings for people who sell to key accounts. They have no market share. */
const keyAccountRings: Rings = {
  result: [
    ['发车数量', 40, 'deliverCountScore', -60],
    ['计划准确性', 30, 'planAccuracyScore', -20],
    ['过程准确性', 30, 'processAccuracyScore', 56],
  ],
  plan: [
    ['台量目标', 37, 'volumeTargetScore', -66],
    ['产品类别', 13, 'productCategoryScore', 20],
    ['大订单占比', 30, 'largeOrderRatioScore', -46],
    ['客户数量', 20, 'customerQuantityScore', 35],
  ],
  process: [
    ['拜访有效性', 37.5, 'visitEffectivenessScore', -66],
    ['计划相关性', 25, 'targetAndPlanScore', 0],
    ['勤奋度', 25, 'diligenceScore', 76],
    ['及时性', 12.3, 'timelinessScore', 25],
  ],
}

/** The differences between the kinds of score pies. */
export interface PieKind {
  /**
   * Takes the scores because the choice of rings can depend on the person's company.
   */
  rings(scores: ProfileScores): Rings
  discColor(score: number, family: Family): string
  /**
   * Gets undefined for an item without a score, and each kind decides on the colour for that.
   */
  itemColor(score?: number): string
  /** The sizes for the family's name and score, and for an item's, in a pie of this width. */
  fontSizes(width: number): number[]
}

/**
 * A missing score has no level here, and `scoreToColor` then gives the colour of the best one,
 * #D8218C.
 */
export const profilePie: PieKind = {
  rings: () => profileRings,
  discColor: () => '#E8543C',
  itemColor: scoreToColor,
  fontSizes: () => [14, 20, 11, 12],
}

/**
 * A missing score counts as 0 here, and so gets the colour of the lowest grade.
 */
export const benchmarkPie: PieKind = {
  // A company whose name contains either word gets the key-account rings.
  rings: ({ companyName = '' }) => (/大客户部|快递/.test(companyName) ? keyAccountRings : benchmarkRings),
  // The name is put together from the family, so each `Family` needs a cut-point entry ending in
  // `V4`.
  discColor: (score, family) => scoreToObj(score, `${family}V4`).colorValue,
  itemColor: score => scoreToObj(score ?? 0, 'totalV4').colorValue,
  // Full size from a width of 330, shrinking in proportion down to 0.6. At 165 the ratio 0.5 is
  // raised to 0.6, so 18 becomes 10.8, rounded to 11.
  fontSizes: width =>
    [18, 30, 14, 16].map(size => Math.round(size * Math.max(0.6, Math.min(1, width / 330)))),
}

/** White text, with an outline for bright grounds. */
const lettering = {
  fontWeight: 'bold',
  color: '#fff',
  textBorderColor: 'rgba(0, 0, 0, 0.55)',
  textBorderWidth: 2,
}

/** A family's score in a disc, and its items around it. */
export function pieOf(kind: PieKind, family: Family, scores: ProfileScores, width: number) {
  const score = scores[`${family}Score`] ?? 0
  // Relies on the order that `fontSizes` promises: the family's name and score, then an item's.
  const [discName, discScore, itemName, itemScore] = kind
    .fontSizes(width)
    .map(fontSize => ({ fontSize, lineHeight: fontSize * 1.3, ...lettering }))
  const items = kind.rings(scores)[family].map(([name, value, field, rotate]) => {
    const seriesName = `${scores[field] ?? 0}分`
    // `{name|…}` and `{score|…}` refer to the `rich` styles that the ring's label defines below,
    // so the keys must match.
    const label = { rotate, formatter: `{name|${name}}\n{score|${seriesName}}` }
    return { name, value, seriesName, label, itemStyle: { color: kind.itemColor(scores[field]) } }
  })
  const pie = { type: 'pie', silent: true, labelLine: { show: false } }
  // A pie with a single slice, which fills the whole disc whatever its value.
  const disc = {
    ...pie,
    radius: [0, '36%'],
    label: {
      position: 'center',
      formatter: `{name|${familyNames[family]}}\n{value|${score}}`,
      rich: { name: discName, value: discScore },
    },
    data: [{ name: scores.name, value: 1, itemStyle: { color: kind.discColor(score, family) } }],
  }
  // Begins at 38%, just outside the disc's 36%. Both overlap settings keep every label in its
  // place, even where labels touch.
  const ring = {
    ...pie,
    radius: ['38%', '93%'],
    itemStyle: { borderColor: '#fff', borderWidth: 4 },
    label: { position: 'inside', rich: { name: itemName, score: itemScore } },
    labelLayout: { hideOverlap: false },
    avoidLabelOverlap: false,
    data: items,
  }
  // Reads like "结果40分：发车数量80分，…" with the family's part in front.
  const inWords = items.map(({ name, seriesName }) => name + seriesName).join('，')
  return {
    option: { animation: false, series: [disc, ring] as const },
    inWords: `${familyNames[family]}${score}分：${inWords}`,
  }
}
