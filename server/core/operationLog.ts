import type { LogQuery, OperateLogEntry } from '@/api/operationLog'
import { nowText } from './clock'
import { collection } from './database'
import { refuseUnless } from './refusal'
import { Registry } from './registry'
import type { Call } from './serve'

type Entry = Pick<OperateLogEntry, 'operateContent' | 'operatorName'> &
  Partial<OperateLogEntry> & { busiId: number }

const readers = new Registry<string, (busiId: number, call: Call) => OperateLogEntry[]>('operation log')

const withDefaults = (entry: Entry) => ({
  operateTime: nowText(),
  remark: '',
  operationType: 'ADD',
  ...entry,
})

/**
 * Declares the log of a kind of record, and returns the function that writes into it. People who may see the
 * record may read its log:
 *
 *     const log = operationLog('TOOL_INSTANCE', (id, call) => mine(call).need(id), () => demoEntries)
 *     log(tool.id, member, '领用工具', { remark })
 */
export function operationLog(
  busiType: string,
  maySee: (busiId: number, call: Call) => unknown,
  seed: () => Entry[],
) {
  const entries = collection(`operationLog ${busiType}`, () => seed().map(withDefaults))
  readers.add(busiType, (busiId, call) => {
    refuseUnless(maySee(busiId, call), '您无权查看该记录', 403)
    return entries.all(entry => entry.busiId === busiId)
  })
  return (
    busiId: number,
    { name }: { name: string },
    operateContent: string,
    more?: Partial<OperateLogEntry>,
  ) => void entries.insert(withDefaults({ busiId, operatorName: name, operateContent, ...more }))
}

/** The entries about a record, the oldest first. */
export const readLog = ({ busiType, busiId }: LogQuery, call: Call) =>
  readers.get(busiType)?.(busiId, call) ?? []
