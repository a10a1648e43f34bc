/*
 * Writes the log lines about sign-in, the check of the binding, and links that are kept, taken
 * over or dropped. Most entries are plain functions, but `unbindsAgain` and `binding` are tables
 * with the keys `home-boot` and `home-onshow`, so that a caller can pick the wording by the
 * occasion. In `binding`, only the `home-boot` line uses the third argument, which adds a note
 * that the card is shown as unbound.
 */
import { log, warn } from '@/utils/logger'

export const logLine = {
  noCode: () => warn('[HB-BOOT] 获取 ssoCode 异常，Hushbox 身份初始化跳过（下次进 AI 助手会重试）'),
  signedIn: (user: string, keyId: unknown) =>
    log(`[HB-SES] 启动初始化完成 uid=${user} keyId=${keyId || '-'}`),
  notSignedIn: (code: unknown, words: string) =>
    warn(`[HB-SES] 启动初始化失败（不影响 App 使用；进 AI 助手页时会重试）：${code} ${words}`),
  noSession: () => log('[HB-BOOT] onShow 发现无有效 Hushbox 会话（切号/冷启动失败）→ 重跑身份初始化'),
  unbindsAgain: {
    'home-boot': (sn: string) =>
      warn(
        `[HB-BOOT] 启动对账得到 bound 但该 sn 处于解绑墓碑期 → 按 unbound 处理 sn=${sn}（静默补一次服务端解绑）`,
      ),
    'home-onshow': (sn: string) =>
      warn(
        `[HB-BOOT] 对账得到 bound 但该 sn 处于解绑墓碑期（补偿未落地） → 快照置 unbound、不重锁、不自动连接，静默补一次服务端解绑 sn=${sn}`,
      ),
  },
  binding: {
    'home-boot': (status: string, sn: string, isUnbound: boolean) =>
      log(
        `[HB-BOOT] 设备绑定状态 status=${status} sn=${sn || '(无)'}${isUnbound ? '（墓碑期→按 unbound 展示）' : ''}`,
      ),
    'home-onshow': (status: string, sn: string) =>
      log(`[HB-BOOT] onShow 对账绑定状态 status=${status} sn=${sn || '(无)'}`),
  },
  linkAlive: () => log('[HB-BOOT] 回前台探活 ok：连接真实存在（补触发同步）'),
  linkDead: () => warn('[HB-BOOT] 回前台探活失败：内存连接态为假（后台断链且事件丢失）→ 清态并重连'),
  leavesLink: (sn: string) => log(`[Hushbox] 退出页面但保留健康连接 sn=${sn} 给宿主首页`),
  takesLink: (sn: string) => log(`[HB-BOOT] 设备页关闭，首页继承健康连接 sn=${sn} → 主动接管文件检测与续传`),
  // An empty `sn` leaves out the part about disconnecting, because `&&` then yields the empty
  // string itself. With "A1" the line ends with that card's number.
  switches: (sn: string) =>
    log(`[Hushbox] 账号切换复位：清绑定锁存/模块态/实例态${sn && `，断开当前连接 sn=${sn}`}`),
}
