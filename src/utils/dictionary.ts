import { say } from '@/runtime/say'

interface Entry {
  dicCode?: string | number
  dicValue: string
}

/** What a record keeps of an entry: its code, or its text if it has none. */
export const codeOf = ({ dicCode, dicValue }: Entry) => dicCode ?? dicValue

/** The text of a code, or none. The number 1 and the text "1" are the same code. */
export const dictText = (code: unknown, entries: readonly Entry[]) =>
  entries.find(entry => String(codeOf(entry)) === String(code))?.dicValue ?? ''

/** Entries whose texts are also their codes. */
export const textEntries = <Text extends string>(texts: readonly Text[]) =>
  texts.map(text => ({ dicCode: text, dicValue: text }))

/** Records as entries: their names, with their ids as codes. */
export const namedEntries = <Id>(records: readonly { id: Id; name: string }[] = []) =>
  records.map(({ id, name }) => ({ dicCode: id, dicValue: name }))

/** The entries as items of a `TabStrip`. The first stands for all and has no value; named "", it is left out. */
export const dictTabs = <Code>(
  entries: readonly { dicCode: Code; dicValue: string }[],
  all = say('全部', 'All'),
): { name: string; value?: Code }[] => [
  ...(all ? [{ name: all }] : []),
  ...entries.map(({ dicCode, dicValue }) => ({ name: dicValue, value: dicCode })),
]
