import type { OrgRecord, UserRecord } from '@/api/login'
import { nativePlugin } from '@/device/nativePlugin'
import { platform } from '@/device/platform'
import { toast } from '@/runtime/feedback'
import { kept } from '@/store/stored'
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

/** Whether the user may use the diagnosis in an organisation. A toast tells those who can't enter it why. */
export function diagnosisLoginCheck(
  org?: Pick<OrgRecord, 'valid' | 'workStatus'>,
  user = kept.userData.get(),
) {
  const isFactory = ({ orgCategoryId, orgExtType }: UserRecord['categorys'][number]) =>
    orgCategoryId === 1 || orgExtType === 'KORVEL_FACTORY'
  if (!org || !user || !user.categorys?.some(isFactory)) return false
  if (!org.valid) toast('该账号已被禁用,请联系管理员')
  else if (!org.workStatus) toast('您现已离职该公司,暂不允许操作此公司数据!')
  return org.valid && org.workStatus
}
