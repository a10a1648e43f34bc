import type { ContactInfo } from '@/api/customerBook'
import type { Check } from '@/utils/checks'
import { chineseNumeral } from '@/utils/format'
import { isEmpty, isNotEmpty } from '@/utils/form'
import { isContactPhone } from '@/utils/phoneNumbers'
import type { ContactRow, Market, ShownRow } from './market'

/** Returns whether a deep activity has a text, but no photo. */
function lacksPhotos(json?: string) {
  if (!json) return false
  try {
    const { text, imgList } = JSON.parse(json)
    return Boolean(text) && Array.isArray(imgList) && !imgList.length
  } catch (error) {
    console.warn('singleDeepActivity:', String(error))
    return false
  }
}

type ContactChecks = Market['contacts']['checks']

/** Returns the market's rows for a contact of a customer of this category. */
export const contactRowsOf = ({ contacts }: Pick<Market, 'contacts'>, category: string) =>
  contacts.rows
    .filter(({ categories }) => categories?.includes(category) ?? true)
    .map(row => ({ ...row, required: row.requiredFor?.includes(category) ?? true }))

/** Checks of the fields that only some categories have or require. */
export function detailChecks(contact: ContactInfo, name: string, rows: readonly ShownRow[]): Check[] {
  const lacks = (key: keyof ContactInfo) =>
    isEmpty(contact[key]) && rows.some(row => row.key === key && row.required)
  return [
    [lacks('sex'), `请选择${name}性别`],
    [lacks('position'), `请输入${name}职务`],
    [lacks('decisionTypeName'), `请选择${name}决策类型`],
  ]
}

/** Companies have more rows for a contact than the other categories. Visits have their own (`AddContact`). */
export const mainlandRows = (companies: string[], others: string[]): ContactRow[] => [
  { key: 'name', name: '姓名', placeholder: '请输入姓名' },
  { key: 'phone', name: '联系电话', type: 'tel', placeholder: '请输入手机号或座机号', categories: companies },
  { key: 'phone', name: '联系电话', type: 'tel', placeholder: '请输入联系电话', categories: others },
  {
    key: 'tel',
    name: '其他联系电话',
    type: 'tel',
    placeholder: '请输入手机号或座机号',
    categories: companies,
    requiredFor: [],
  },
  { key: 'sex', name: '性别', placeholder: '请选择性别', isShowArrow: true, requiredFor: companies },
  { key: 'department', name: '部门', placeholder: '请输入部门', requiredFor: [] },
  { key: 'birthday', name: '生日', isShowArrow: true, requiredFor: [] },
  { key: 'position', name: '职务', placeholder: '请输入职务', requiredFor: companies },
  {
    key: 'decisionTypeName',
    name: '决策类型',
    placeholder: '请选择决策类型',
    isShowArrow: true,
    categories: companies,
  },
]

/** Checks of a contact with a mainland phone number. */
export const mainlandChecks: ContactChecks = (contact, name, rows) => {
  const { phone, tel } = contact
  const isWrong = (text?: string) => isNotEmpty(text) && !isContactPhone(text)
  return [
    [isEmpty(contact.name), `请输入${name}姓名`],
    [isEmpty(phone), `请输入${name}电话`],
    [!contact.birthday !== !contact.dayType, `请完善${name}生日信息`],
    [lacksPhotos(contact.singleDeepActivity), '请上传深度活动的照片'],
    [isWrong(phone), `请输入正确的${name}电话`],
    [isWrong(tel) && rows.some(({ key }) => key === 'tel'), `请输入正确的${name}其他电话`],
    ...detailChecks(contact, name, rows),
  ]
}

/** Returns what has failed: the first check of each contact that the user can change, and the one for duplicate numbers. */
export function failedContactChecks(
  contacts: readonly ContactInfo[],
  { rows, checks }: { rows: readonly ShownRow[]; checks: ContactChecks },
): Check[] {
  if (!contacts.length) return [[true, '最少需要添加1个联系人']]
  const failed = contacts.flatMap((contact, index) =>
    contact.canModify
      ? checks(contact, `联系人${chineseNumeral(index + 1)}`, rows)
          .filter(([isWrong]) => isWrong)
          .slice(0, 1)
      : [],
  )
  const hasDuplicate = contacts.some(
    one => one.canModify && one.phone && contacts.some(other => other !== one && other.phone === one.phone),
  )
  return hasDuplicate ? [...failed, [true, '请不要输入重复的联系人电话']] : failed
}
