import type { Family, ProfileData, ProfileItem } from '@/api/marketing/scores'
import { isEmpty } from '@/utils/form'

/** A line below a score. A `{ text }` explains the line above it, and has no arrow. */
type Detail = string | { text: string }
type Field = keyof ProfileData

export interface ScoreItem {
  label: string
  score?: number
  details: Detail[]
}

const visitDurations: Partial<Record<Field, string>> = {
  validVisitTimeCount1: '4H以上',
  validVisitTimeCount2: '3-4H',
  validVisitTimeCount3: '2-3H',
  validVisitTimeCount4: '1-2H',
  validVisitTimeCount5: '0-1H',
  validVisitTimeCount6: '超时关闭',
}

const workTags: Partial<Record<Field, string>> = {
  workTagSkipWorkDayCount: '旷工',
  workTagHalfWorkDayCount: '过晚上班/过早下班',
  workTagWorkDurationLackDayCount: '工时不足',
  workTagCount4: '晚出早归',
  workTagCount1: '早出晚归',
  workTagCount2: '早出早归',
  workTagCount3: '晚出晚归',
}

/** The rows of the three score cards. */
export function itemsOf(data: ProfileData): Record<Family, ScoreItem[]> {
  if (!Object.keys(data).length) return { result: [], plan: [], process: [] }

  const line = (words: TemplateStringsArray, ...fields: Field[]) =>
    String.raw(words, ...fields.map(field => (isEmpty(data[field]) ? '-' : data[field])))
  const below = (...parts: Parameters<typeof line>): Detail => ({ text: line(...parts) })
  const counts = (labels: typeof workTags, unit: string) =>
    (Object.keys(labels) as Field[])
      .filter(field => data[field])
      .map(field => `${labels[field]}: ${data[field]}${unit}`)
      .join('；') || '-'
  const item = (label: string, field: ProfileItem, ...details: Detail[]) => ({
    label,
    score: data[field],
    details,
  })

  return {
    result: [
      item('发车数量级（20分）', 'deliverCountScore', line`${'deliverCount'} 台`),
      item('计划准确性（15分）', 'planAccuracyScore', line`目标 | 实际: ${'planAccuracyContent'}`),
      item(
        '过程准确性（15分）',
        'processAccuracyScore',
        line`成单 | 拜访: ${'visitIncomeCount'} | ${'visitProcessCount'}`,
      ),
      item(
        '市场地位（25分）',
        'marketPositionTargetScore',
        line`当前 | 去年排名: ${'marketPositionTarget'} | ${'lastKorvelRanking'}`,
      ),
      item(
        '市占率（25分）',
        'marketShareTargetScore',
        line`个人 | 分公司 | 全国: ${'personalMarketShareRate'} | ${'companyMarketShareRate'} | ${'nationalMarketShareRate'}`,
      ),
    ],
    plan: [
      item('台量目标（20%）', 'volumeTargetScore', line`台量目标: ${'volumeTarget'}`),
      item(
        '市场地位目标（20%）',
        'marketPositionTargetScore',
        line`目标 | 去年排名: ${'marketPositionTarget'} | ${'lastKorvelRanking'}`,
      ),
      item(
        '市占率目标（30%）',
        'marketShareTargetScore',
        line`目标 | 上月第1市占: ${'marketShareTarget'} | ${'lastMonthFirstMarketShareTarget'}`,
      ),
      item('产品类别（5%）', 'productCategoryScore', line`挣利占比: ${'profitShareRatio'}%`),
      item('大订单占比（15%）', 'largeOrderRatioScore', line`10台以上占比: ${'largeOrderRatio'}%`),
      item(
        '客户数量（10%）',
        'customerQuantityScore',
        line`客户数: ${'customerQuantity'}，P类占比: ${'pclassRate'}%`,
      ),
    ],
    process: [
      item('信息覆盖率（30%）', 'informationCoverageScore', line`覆盖率: ${'informationCoverage'}%`),
      item('竞争战胜率（30%）', 'competitiveVictoryRateScore', line`战胜率: ${'competitiveVictoryRate'}%`),
      item(
        '拜访有效性（15%）',
        'visitEffectivenessScore',
        line`拜访对象-得分: ${'visitDecisionTypeCountScore'}`,
        below`决: ${'visitDecisionTypeCount1'}次; 管: ${'visitDecisionTypeCount2'}次`,
        line`完整度-得分: ${'visitWriteCompleteCountScore'}`,
        below`40-60字: ${'visitWriteCompleteCount2'}次; 60字以上: ${'visitWriteCompleteCount1'}次`,
        line`有效性-得分: ${'visitWriteValidCountScore'}`,
        below`【目的达成情况】达成: ${'visitWriteValidGoalCount'}次; 未达成: ${'visitWriteValidNotGoalCount'}次`,
        below`【填报内容情况】仅含关键词或仅含数据: ${'visitWriteValidCount3'}次; 含关键词≥1且有数据: ${'visitWriteValidCount2'}次; 含关键词≥2且有数据: ${'visitWriteValidCount1'}次`,
      ),
      item(
        '计划相关性（10%）',
        'targetAndPlanScore',
        line`覆盖率-得分: ${'visitTargetCustomerCoverageRateScore'}（实际 ${'visitTargetCustomerCoverageRate'}%, ${'visitTargetCustomerCount'}/${'targetCustomerCount'}）`,
        line`次数达成-得分: ${'targetCustomerVisitCountArchiveRateScore'}（实际 ${'targetCustomerVisitCountArchiveProgressRate'}%, ${'targetCustomerVisitCountArchiveProgress'}/${'targetCustomerVisitCountArchivePlanCount'}）`,
        line`精力占比-得分: ${'targetCustomerEnergyRateScore'}（实际 ${'targetCustomerEnergyRate'}%, ${'targetCustomerVisitCount'}/${'totalVisitCount'}）`,
      ),
      item(
        '勤奋度（10%）',
        'diligenceScore',
        line`时长-得分: ${'validVisitTimeScore'}` + `（${counts(visitDurations, '天')}）`,
        line`标签-得分: ${'workTagCountScore'}` + `（${counts(workTags, '次')}）`,
      ),
      item('及时性', 'timelinessScore'),
    ],
  }
}

/** The formula of the total, which depends on the person's role. */
export function formulaOf(data: ProfileData) {
  const sum = (prefix: string, suffix: 'Score' | 'DeptAvgScore') =>
    `${prefix}结果 ${data[`result${suffix}`] ?? 0}分 + ${prefix}计划 ${data[`plan${suffix}`] ?? 0}分 + ${prefix}过程 ${data[`process${suffix}`] ?? 0}分`
  if (data.companyViceManagerFlag) return sum('辖区平均', 'Score')
  if (data.deptManagerFlag) return `(${sum('', 'Score')})×80% + (${sum('辖区平均', 'DeptAvgScore')})×20%`
  return sum('', 'Score')
}

/** A detail cut at its numbers. */
export const runsOf = (detail: Detail) =>
  (typeof detail === 'string' ? detail : detail.text)
    .split(/(\d+(?:\.\d+)?)/)
    .map((text, index) => ({ text, isNumber: index % 2 === 1 }))
    .filter(run => run.text)
