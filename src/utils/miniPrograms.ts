import { FLEET_MINI_PROGRAM, REFERRAL_MINI_PROGRAM } from '@/config'
import { openMiniProgram } from '@/device/miniProgram'
import { toast } from '@/runtime/feedback'

/** Opens the referral mini program, if WeChat is installed. */
export const jumpMini = () =>
  openMiniProgram({ id: REFERRAL_MINI_PROGRAM, path: 'pages/recommend/index' }).catch(() => false)

/** Opens the fleet mini program for its menu entry, which has no page. Returns whether the route was this one. */
export function launchMiniProgram({ path }: { path: string }) {
  if (path !== '/marketing/crm/trellow/index') return false
  openMiniProgram({ id: FLEET_MINI_PROGRAM, path: 'pages/index/index' }).then(
    opened => opened || toast('未安装微信'),
    () => toast('跳转小程序失败'),
  )
  return true
}
