import {
  askPermission,
  onUse,
  gotoAppPermissionSetting,
  hasPermission,
  type Permission,
} from '@/device/permissions'
import { platform } from '@/device/platform'
import { modal, toast } from '@/runtime/feedback'

/** The reasons for which the app needs each permission. */
const explanations: Partial<Record<Permission, string>> = {
  CALL_PHONE: '拨打电话权限申请说明:用于提供通话、短信相关的功能或服务',
  WRITE_CONTACTS: '读写通讯录权限申请说明:用于获取联系人信息提供相关管理服务',
  CAMERA: '相册权限申请说明:用于拍照、录制视频、视频通话、扫一扫等场景',
  ACCESS_FINE_LOCATION: '访问地理位置信息权限申请说明:用于上报所在位置、打卡、地点搜索、以及定点导航类服务',
  WRITE_EXTERNAL_STORAGE: '存储空间/照片权限申请说明:用于读取和下载图片、视频以及其他文件',
}

/** On Android, shows the reason for a missing permission before the system asks for it. */
export async function addInterceptor() {
  if (platform() !== 'android') return
  for (const [name, text] of Object.entries(explanations) as [Permission, string][]) {
    if (await hasPermission(name)) continue
    onUse(name, async () => {
      if (!(await hasPermission(name))) toast(text, { duration: 3500, position: 'top' })
    })
  }
}

async function offerSettings() {
  if (await modal({ title: '提示', content: '没有权限，是否前往设置页面？' }))
    await gotoAppPermissionSetting()
}

/** Makes a function that asks for these permissions, and returns whether all are granted. */
const checkOf =
  (...names: Permission[]) =>
  async () => {
    if (platform() !== 'android') return true
    const answers: boolean[] = []
    for (const name of names) answers.push(await askPermission(name))
    if (answers.every(Boolean)) return true
    void offerSettings()
    return false
  }

/** Each asks for the permissions of a feature. After a refusal, the user can open the settings. */
export const checkAppLocationPermission = checkOf('ACCESS_FINE_LOCATION')
export const checkAppMediaPermission = checkOf('CAMERA', 'READ_EXTERNAL_STORAGE')
export const checkAppRecordPermission = checkOf('RECORD_AUDIO')
export const checkAppCallPhonePermission = checkOf('CALL_PHONE')
