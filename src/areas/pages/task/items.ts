import { imStatuses, imTypes, type TaskImRecord } from '@/api/task'
import { shortTime } from '@/utils/dates'

type ByKind<Text> = Partial<Record<number, (item: TaskImRecord) => Text>>

/** Who has done it, if the server tells. */
const by = ({ createName }: TaskImRecord) => (createName ? `由${createName}` : '')

const applications: ByKind<string> = {
  [imTypes.close]: () => '申请结项，请审批',
  [imTypes.changeDate]: ({ delayDate }) => `申请延期${delayDate ? `到 ${delayDate}` : ''}，请审批`,
  [imTypes.cancel]: () => '申请取消，请审批',
  [imTypes.reopen]: () => '申请重开，请审批',
}
const requests: ByKind<string> = {
  ...applications,
  [imTypes.confirmDate]: () => '创建任务，请确认考核日期',
}

/** Whether an item is an application, which the supervisor decides. */
export const isApplication = ({ imType }: TaskImRecord) => imType in applications

/** An item that waits for somebody, in one line. Undefined for items that never wait. */
export function requestText(item: TaskImRecord) {
  const request = requests[item.imType]?.(item)
  return request && `${item.createName ?? ''} 于 ${shortTime(item.createDate)} ${request}`
}

/** A sentence, whose word in the middle is stressed. */
type Sentence = [start: string, word?: string, end?: string]

const sentences: ByKind<Sentence> = {
  [imTypes.created]: item => [`${by(item)}创建。`],
  [imTypes.confirmDate]: () => ['待确认考核时间。'],
  [imTypes.close]: item => [`${by(item)}申请`, '结项', '。'],
  [imTypes.decision]: item => [by(item), item.imStatus === imStatuses.passed ? '审批通过' : '驳回', '。'],
  [imTypes.changeDate]: item => [by(item), '变更考核日期', item.delayDate ? `到${item.delayDate}。` : '。'],
  [imTypes.cancel]: item => [`${by(item)}申请取消。`],
  [imTypes.reopen]: item => [`${by(item)}重开。`],
}

/** An entry of the change log. */
export const logSentence = (item: TaskImRecord): Sentence => sentences[item.imType]?.(item) ?? [by(item)]
