import { dial } from '@/device/phone'
import { toast } from '@/runtime/feedback'
import { isPhoneNumber } from './phoneNumbers'

/** Calls a number, or says that it is none. */
export function callNumber(number: unknown, isValid = isPhoneNumber) {
  if (isValid(number)) dial(String(number))
  else toast('请输入正确的手机号')
}
