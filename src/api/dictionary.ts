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
