import { dial } from '@/device/phone'
import { toast } from '@/runtime/feedback'
import { usePage } from '@/runtime/usePage'
import { isPhoneNumber } from './phoneNumbers'

/** Calls a number, or shows that it is invalid. */
export function callNumber(number: unknown, isValid = isPhoneNumber) {
  if (isValid(number)) dial(String(number))
  else toast('请输入正确的手机号')
}

/** Dials a number that had to be looked up first, unless the user has left the page. */
export function useDial() {
  const { isOnTop } = usePage()
  return (number: string) => {
    if (isOnTop()) dial(number)
  }
}
