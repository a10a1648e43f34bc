import type { ContactInfo } from '@/api/customerBook'
import { chineseNumeral } from '@/utils/format'
import { isEmpty, isNotEmpty } from '@/utils/form'

/** Whether a deep activity is told without a photo. */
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

interface Rules {
  /** The rows that a contact has, with whether they must be filled in. */
  rows: { key: string; required?: boolean }[]
  isPhone: (text: string) => boolean
}

/** What is wrong with the contact at a position, as the user is told it. */
function wrongInContact(contact: ContactInfo, position: number, { rows, isPhone }: Rules) {
  const name = `联系人${chineseNumeral(position)}`
  const { phone, tel } = contact
  const lacks = (key: keyof ContactInfo) =>
    isEmpty(contact[key]) && rows.some(row => row.key === key && row.required)
  const isWrong = (text?: string) => isNotEmpty(text) && !isPhone(text!)
  const faults: [unknown, string][] = [
    [isEmpty(contact.name), `请输入${name}姓名`],
    [isEmpty(phone), `请输入${name}电话`],
    [!contact.birthday !== !contact.dayType, `请完善${name}生日信息`],
    [lacksPhotos(contact.singleDeepActivity), '请上传深度活动的照片'],
    [isWrong(phone), `请输入正确的${name}电话`],
    [isWrong(tel) && rows.some(({ key }) => key === 'tel'), `请输入正确的${name}其他电话`],
    [lacks('sex'), `请选择${name}性别`],
    [lacks('position'), `请输入${name}职务`],
    [lacks('decisionTypeName'), `请选择${name}决策类型`],
  ]
  return faults.find(([isFault]) => isFault)?.[1]
}

/** All that is wrong with a customer's contacts. Nobody is held up by what they can't change. */
export function wrongInContacts(contacts: readonly ContactInfo[], rules: Rules): string[] {
  if (!contacts.length) return ['最少需要添加1个联系人']
  const open = contacts.filter(one => one.canModify)
  const wrong = contacts.map((one, index) => (one.canModify && wrongInContact(one, index + 1, rules)) || '')
  const isTwice = open.some(
    one => one.phone && contacts.some(other => other !== one && other.phone === one.phone),
  )
  return [...wrong, isTwice ? '请不要输入重复的联系人电话' : ''].filter(Boolean)
}
