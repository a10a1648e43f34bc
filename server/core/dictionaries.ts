import { crc32 } from 'node:zlib'
import type { DictItem } from '@/api/dictionary'
import { Registry } from './registry'

type Code = string | number

/** `parent` names an entry of another dictionary of the same set. */
type Details = Partial<DictItem> & { parent?: [type: string, code: Code] }

export type DictionaryRow = [code: Code, text: string, details?: Details]

/**
 * The text of each code, or a row where there are details. A list of rows keeps an order other than that of the
 * numbers. Codes that pages know too come from `codes`: `payWayNames.entries()`.
 */
export type DictionaryTable =
  | Record<Code, string | DictionaryRow>
  | DictionaryRow[]
  | { dicCode: Code; dicValue: string }[]

const registry = new Registry<string, DictItem[]>('dictionary')

/**
 * The dictionaries of one server or market. Each subject adds its own, beside its handlers:
 *
 *     stationDictionaries.add({
 *       part_type: { 1: '底盘', 2: '电池' },
 *       part_item: [[11, '轮胎', { parent: ['part_type', 1], extCode1: '1' }]],
 *     })
 */
export function dictionarySet(setName: string) {
  /** The id of an entry, the same in every run. */
  const idOf = (type: string, code: Code) => crc32(`${setName}/${type}/${code}`)
  const get = (type: string) => registry.get(`${setName}/${type}`)
  const entryOf = (type: string, code: unknown) =>
    get(type)?.find(entry => String(entry.dicCode) === String(code))

  return {
    add(tables: Record<string, DictionaryTable>) {
      for (const [dicType, table] of Object.entries(tables)) {
        const rows = Object.entries(table).map(([code, row]): DictionaryRow =>
          typeof row === 'string' ? [code, row] : 'dicCode' in row ? [row.dicCode, row.dicValue] : row,
        )
        const entries = rows.map(([dicCode, dicValue, { parent, ...details } = {}]) => ({
          id: idOf(dicType, dicCode),
          dicType,
          dicCode,
          dicValue,
          ...(parent && { parentId: idOf(...parent) }),
          ...details,
        }))
        registry.add(`${setName}/${dicType}`, entries)
      }
    },
    /** Undefined for a type that nobody has added. */
    get,
    entryOf,
    textOf: (type: string, code: unknown) => entryOf(type, code)?.dicValue,
    childrenOf: (type: string, code: Code) =>
      [...registry.values()].flat().filter(({ parentId }) => parentId === idOf(type, code)),
  }
}

export const stationDictionaries = dictionarySet('station')
/** The dictionaries of contracts, deliveries, parts, leads and factory visits. */
export const dmsDictionaries = dictionarySet('dms')
