/** One entry of a server dictionary. Pickers show `dicValue` and send `dicCode`. */
export interface DictItem {
  dicCode: string | number
  dicValue: string
  dicType?: string
  dicDesc?: string
  extCode1?: string
  extCode2?: string
  remark?: string
  parentId?: number
  status?: number
}

export type Dictionaries<Type extends string = string> = Record<Type, DictItem[]>

/** Where dictionaries come from: it answers with the entries of these types. Declared beside its operation. */
export type DictionarySource = (types: string[]) => Promise<Partial<Dictionaries>>

/** A source whose server tells one dictionary at a time: `oneByOne(dicType => getDictionary({ dicType }))`. */
export const oneByOne =
  (ask: (type: string) => Promise<DictItem[] | null | undefined>): DictionarySource =>
  async types =>
    Object.fromEntries(await Promise.all(types.map(async type => [type, (await ask(type)) ?? []])))
