import type { Tone } from '@/runtime/pages'
import { codes } from '@/utils/codes'
import { formatMoney } from '@/utils/money'

type Code = string | undefined

/** The tool service may know more codes than the app: an unknown code shows as it is. */
function states(rows: [code: string, text: string, tone?: Tone][], otherwise: Tone = 'blue') {
  const known = codes<string>(rows)
  const text = (code: Code) => known.text(code) || code || ''
  const tone = (code: Code) => (known.text(code) ? known.tone(code) : otherwise)
  return { ...known, text, tone, tag: (code: Code) => ({ text: text(code), tone: tone(code) }) }
}

export const toolStates = states(
  [
    ['IN_USE', '在用', 'green'],
    ['PENDING_HANDOVER', '待交接', 'amber'],
    ['SCRAPPED', '报废', 'red'],
    ['WRITTEN_OFF', '已销账', 'grey'],
    ['COMPENSATING', '赔偿中', 'amber'],
    ['COMPENSATED', '已赔偿', 'green'],
  ],
  'green',
)
export const toolTabs = toolStates
  .tabs()
  .toSpliced(2, 0, { name: '临期', value: 'SOON' }, { name: '已超期', value: 'OVERDUE' })

export const configStates = states(
  [
    ['ACTIVE', '启用', 'green'],
    ['DISABLED', '停用', 'grey'],
  ],
  'grey',
)

export const accessStates = states(
  [
    ['SUCCESS', '已接入', 'green'],
    ['PARTIAL', '部分失败', 'red'],
    ['FAILED', '接入失败', 'red'],
  ],
  'red',
)

export const taskStates = states([
  ['CREATED', '已创建'],
  ['PENDING', '待执行'],
  ['RUNNING', '执行中', 'amber'],
  ['COMPLETED', '已完成', 'green'],
  ['ABANDONED', '已废弃', 'grey'],
])
export const inventoryTypeCodes = states([
  ['CYCLE', '循环盘点'],
  ['SPECIAL', '专项盘点'],
  ['ALL', '全盘'],
])
export const dispatchModeCodes = states([
  ['AUTO', '自动分发', 'green'],
  ['MANUAL', '手动分发'],
])

export const subTaskStates = states([
  ['PENDING', '待执行', 'amber'],
  ['IN_REVIEW', '审批中', 'amber'],
  ['REJECTED', '已驳回', 'red'],
  ['COMPLETED', '已完成', 'green'],
  ['ABANDONED', '已废弃', 'grey'],
])
export const closureStates = states([
  ['NO_DIFF', '无差异'],
  ['PENDING', '待处理', 'amber'],
  ['PROCESSING', '处理中'],
  ['CLOSED', '已关闭', 'grey'],
])

export const handoverStates = states([
  ['CREATED', '已创建'],
  ['IN_REVIEW', '审批中', 'amber'],
  ['REJECTED', '已驳回', 'red'],
  ['COMPLETED', '已完成', 'green'],
  ['ABANDONED', '已废弃', 'grey'],
])

export const scrapStates = states([
  ['CREATED', '已创建'],
  ['IN_REVIEW', '审核中', 'amber'],
  ['REJECTED', '已驳回', 'red'],
  ['WRITTEN_OFF', '已核销', 'green'],
  ['ABANDONED', '已废弃', 'grey'],
])
export const scrapTypes = states(
  [
    ['EXPIRE_SCRAP', '到期报废', 'grey'],
    ['DAMAGE_SCRAP', '损坏报废', 'blue'],
  ],
  'grey',
)

export const compensationStates = states([
  ['PENDING_APPROVAL', '待审批', 'amber'],
  ['PENDING_CONFIRM', '待确认', 'amber'],
  ['COMPLETED', '已完成', 'green'],
  ['ENDED', '已终止', 'grey'],
])

const categoryTones: Record<string, Tone> = {
  检测类: 'blue',
  金属类: 'amber',
  功能类: 'violet',
  防护类: 'teal',
}
export const categoryTone = (name = '') => categoryTones[name] ?? 'grey'

export function scoreTone(value: number | string | undefined): Tone {
  const score = parseFloat(String(value))
  return score >= 90 ? 'green' : score >= 80 ? 'amber' : 'red'
}

/** The style of a text in a tone's colour. */
export const ink = (tone?: Tone) =>
  tone ? { color: tone === 'grey' ? 'var(--van-text-color-2)' : `var(--${tone})` } : {}

/** Unlike `yuan`, adds no decimals: "¥1,200". */
export const toolPrice = (amount?: number) => `¥${formatMoney(amount)}`
/** The phrases of a `DottedLine`. What isn't known is a dash. */
export const dotted = (...phrases: (string | undefined)[]) => phrases.map(one => one || '—').join(' · ')
export const formatPerson = (name = '', account = '') => (account ? `${name}(${account})` : name)
