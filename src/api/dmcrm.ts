import { get } from '@/api/operation'

/** An entry of a list that the administrators of digital marketing keep. */
export interface ConfigOption {
  id: number
  desc?: string
  configName?: string
  attr1?: string
}

/** Type 2 holds truck models, 6 the intention levels, 15 the ways of delivery. */
export const getTypeList = get<{ typeId: number | string }, { data?: ConfigOption[] }>(
  'api/dmcrm/v1/market-clue/config',
)
