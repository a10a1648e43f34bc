import { dial } from '@/device/phone'
import { toast } from '@/runtime/feedback'
import { usePage } from '@/runtime/usePage'
import { isPhoneNumber } from './phoneNumbers'

/** Calls a number, or says that it is none. */
export function callNumber(number: unknown, isValid = isPhoneNumber) {
  if (isValid(number)) dial(String(number))
  else toast('请输入正确的手机号')
}

/** For a call that first asks the server: nobody is rung for a user who has left the page meanwhile. */
export function useDial() {
  const { isOnTop } = usePage()
  return (number: string) => {
    if (isOnTop()) dial(number)
  }
}
