import { reactive } from 'vue'
import { isLocationOn } from '@/device/locationSwitch'
import { hasPermission } from '@/device/permissions'
import { onShow } from '@/runtime/lifecycle'

/** Whether the phone's positioning is on, and whether the app may use it. Both are read again whenever the page shows. */
export function useLocationState() {
  const state = reactive({ isOn: true, isAllowed: true, read })
  async function read() {
    const [isOn, isAllowed] = await Promise.all([isLocationOn(), hasPermission('ACCESS_FINE_LOCATION')])
    Object.assign(state, { isOn, isAllowed })
  }
  onShow(read)
  return state
}
