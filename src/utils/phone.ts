import { dial } from '@/device/phone'
import { toast } from '@/runtime/feedback'

const mobile = /^(\+86|0086)?1[3-9]\d{9}$/
const landline = /^0\d{2,3}-\d{7,8}$/

/** A mainland mobile number, with or without the country's code. */
export const isMobileNumber = (text: unknown) => mobile.test(String(text))

export const isPhoneNumber = (text: unknown) => isMobileNumber(text) || landline.test(String(text))

/** Calls a number, or says that it is none. */
export function callNumber(number: unknown, isValid = isPhoneNumber) {
  if (isValid(number)) dial(String(number))
  else toast('请输入正确的手机号')
}
