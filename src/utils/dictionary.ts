interface Entry {
  dicCode?: string | number
  dicValue: string
}

/** The value that records store for an entry: its code, or its text if it has none. */
export const codeOf = ({ dicCode, dicValue }: Entry) => dicCode ?? dicValue

/** The text of a code, or "". The number 1 and the text "1" are the same code. */
export const dictText = (code: unknown, entries: readonly Entry[]) =>
  entries.find(entry => String(codeOf(entry)) === String(code))?.dicValue ?? ''

/** Entries that have their texts as codes. */
export const textEntries = <Text extends string>(texts: readonly Text[]) =>
  texts.map(text => ({ dicCode: text, dicValue: text }))

/** Entries from records, with the names as texts and the ids as codes. */
export const namedEntries = <Id>(records: readonly { id: Id; name: string }[] = []) =>
  records.map(({ id, name }) => ({ dicCode: id, dicValue: name }))

/** Tabs from entries. The first tab shows all, and has no value. With "", there is no such tab. */
export const dictTabs = <Code>(
  entries: readonly { dicCode: Code; dicValue: string }[],
  all = '全部',
): { name: string; value?: Code }[] => [
  ...(all ? [{ name: all }] : []),
  ...entries.map(({ dicCode, dicValue }) => ({ name: dicValue, value: dicCode })),
]
