// The log lines of the SDK's start and events, and of remembered cards.
import { log, warn } from '@/utils/logger'

export const logLine = {
  waitsForKeys: () =>
    log(
      '[Hushbox] 身份密钥未就绪，暂不 init（避免与密钥到位后的 init 重复下发；此时扫描也会被 identityReady 门禁拦下）→ 等 applyIdentityKeypair 到位后统一 init 一次',
    ),
  // The second half appears only if the two users differ. With `running` "u1" and `wanted` "u1" it
  // is left out; with "u2" wanted, the line adds that another init follows for "u2". An empty
  // `running` shows as "-" and still counts as different from "u2".
  starting: (running: string, wanted: string) =>
    log(
      `[Hushbox] init 进行中（uid=${running || '-'}），复用同一 promise，不重复发起${running === wanted ? '' : `（本次请求 uid=${wanted}，落地后会按新 uid 补一次 init）`}`,
    ),
  connectedAlready: (sn: string) =>
    log(`[ble.autoConnect] 继承已建立的全局连接，直接通知 H5 且触发同步 sn=${sn}`),
  // `count` comes before `seq`, and both are numbers, so a swap would go unnoticed by the
  // compiler.
  starts: (count: number, seq: number, user: string) =>
    log(`[Hushbox] 下发 HB.init #${count}（seq=${seq}）uid=${user} 已挂 identityProvider`),
  // `seq` belongs to the init that has answered, `current` to the latest one. The line only
  // records that they differ; ignoring the answer is up to the caller.
  lateSuccess: (seq: number, current: number) =>
    log(`[Hushbox] 忽略过期 init 的成功回执（seq=${seq} ≠ 当前 ${current}）`),
  lateFailure: (seq: number, current: number, words: string) =>
    warn(`[Hushbox] 忽略过期 init 的失败回执（seq=${seq} ≠ 当前 ${current}）：${words}`),
  // An empty reason is replaced by a note that none was given, while `code` is printed as it
  // comes, even if undefined.
  unbindFailed: (code: unknown, reason: string) =>
    warn(`[Hushbox] 解绑失败原因 code=${code} ${reason || '(未提供)'}`),
  keepsBinding: () =>
    warn(
      '[Hushbox] 解绑失败：保留绑定锁存与设备缓存（清掉会触发全量装卡 → 新私钥覆盖卡内旧公钥 → 1202 死锁）',
    ),
  unbound: (sn: string) =>
    log(`[Hushbox] 解绑完成，状态已复位 sn=${sn}（锁存/设备缓存/连接态/签名缓存全清）`),
  staysUnbound: (sn: string) =>
    warn(
      `[Hushbox] 拒绝写入 BOUND 锁存：sn=${sn} 处于解绑墓碑期（迟到 BOUND / 服务端对账重锁 / 自动回连），需用户在设备页显式重新绑定才可解除`,
    ),
}
