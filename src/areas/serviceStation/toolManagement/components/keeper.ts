import { useUserStore } from '@/store/modules/user'

/** The user as an order names him. Not everybody has a `workNo`. */
export function keeper() {
  const { userData, employeeInfo } = useUserStore()
  return {
    name: userData?.accountName || userData?.name || userData?.username || '',
    workNo: employeeInfo?.workNo ?? '',
  }
}

/** Whether an order or a list means the user: by the number, or by the name where one of the two has none. */
export function isKeeper(name: string, workNo?: string) {
  const me = keeper()
  return workNo && me.workNo ? workNo === me.workNo : name === me.name
}
