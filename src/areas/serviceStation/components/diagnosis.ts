import { nativePlugin } from '@/device/nativePlugin'
import { platform } from '@/device/platform'
import { console_tag } from '@/utils/logger'

/** The vehicle diagnosis runs in native code, on Android only. `user` is JSON text about who uses it. */
const plugin = nativePlugin('com.korveltruck.zenra.diagnosis.DiagnosisUtil')

function call(operation: string, method: string, user: string, ...vin: string[]) {
  console_tag(`kv.shop: ${operation}`)
  if (!user || platform() !== 'android') return
  plugin.call(method, user, ...vin).catch(error => console_tag(`kv.shop: ${operation} ${error}`))
}

export const diagnosisLogin = (user: string) => call('diagnosisLogin', 'login', user)

/** Opens the diagnosis without a vehicle. */
export const diagnosisInfoTap = (user: string) => call('diagnosisInfoTap', 'diagnosis', user)

export const diagnosisOrderTap = (user: string, vin?: string) =>
  vin ? call('diagnosisOrderTap', 'orderDiagnosis', user, vin) : diagnosisInfoTap(user)
