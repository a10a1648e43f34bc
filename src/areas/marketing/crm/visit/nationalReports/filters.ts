import { range } from 'es-toolkit'
import { customerClasses } from '@/api/marketing/nationalReports'

export type FilterKind =
  | 'region'
  | 'area'
  | 'customerType'
  | 'customerCate'
  | 'customerStatus'
  | 'date'
  | 'workTag'
  | 'city'

/** The chosen filters, by the names of the request's fields. '' stands for all, except for the work label. */
export type Filter = Partial<
  Record<
    'companyId' | 'deptId' | 'customerType' | 'customerCate' | 'label' | 'province' | 'city' | 'type',
    string
  >
> & { buyMonth?: number | string }

export const typeOptions = ['全部', ...customerClasses].map((name, code) => ({ name, code: String(code) }))

/** The first of the chosen types, and how many more there are. */
export function typesText(codes = '') {
  const [first, ...more] = codes.split(',').flatMap(code => customerClasses[Number(code) - 1] ?? [])
  return more.length ? `${first}+${more.length}` : (first ?? '全部')
}

/**
 * The customer types behind a cell of the table. It has rows for five grades and their total, and columns for three kinds
 * and theirs, from 1.
 */
export function typesOfCell(row: number, column: number) {
  const isAnyGrade = row === 5
  const isAnyKind = column === 4
  if (isAnyGrade && isAnyKind) return ''
  const kinds = isAnyKind ? [1, 2, 3] : [column]
  return (isAnyGrade ? range(5) : [row]).flatMap(grade => kinds.map(kind => 3 * grade + kind)).join()
}
