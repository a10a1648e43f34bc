/*
 * Turns what happens during an automatic connect into log text, sent through `log` or `warn`. The
 * functions hold no state and decide nothing: the caller has already chosen to skip, wait, retry
 * or stop, and passes the values to print. Other modules beside this one export a `logLine` too,
 * so code that needs two of them has to rename one on import.
 */
import { log, warn } from '@/utils/logger'

export const logLine = {
  noVerdict: (reason: string) =>
    warn(`[ble.autoConnect] 无服务端裁决可用（拉取失败/超时）→ 本轮 fail-closed 不连接（reason=${reason}）`),
  // `at` is a time in milliseconds as `Date.now()` gives it, not an age. The age is rounded down,
  // so a verdict seen 12,900 ms ago shows as 12s. An empty source shows as "-".
  unbound: (sn: string, source: string, at: number) =>
    warn(
      `[Hushbox] 拒绝自动连接 sn=${sn}：服务端台账为 unbound（来源=${source || '-'}，${Math.floor((Date.now() - at) / 1000)}s 前观测）→ 落墓碑 + 清锁存，等用户显式重绑`,
    ),
  otherCard: (sn: string, bound: string) =>
    warn(`[Hushbox] 拒绝自动连接 sn=${sn}：服务端台账绑定的是另一台设备 sn=${bound} → 本地锁存已过期`),
  cardNoBindingMark: (sn: string) =>
    warn(
      `[ble.autoConnect] 跳过：sn=${sn} 已被标记「卡内无绑定」（曾回 1014）→ 自动路径不重新装卡，需用户手动重绑`,
    ),
  // The first argument isn't printed, but the reason is read from the second place, so a caller
  // still has to pass something before it.
  noKeyPair: (_: string, reason: string) =>
    log(
      `[ble.autoConnect] 跳过：身份密钥未就绪（reason=${reason}），等待密钥到位后由 applyIdentityKeypair 重试`,
    ),
  notStarted: (reason: string) =>
    log(`[ble.autoConnect] 会话未初始化（reason=${reason}），先触发 initHushbox 配置重连策略`),
  exhausted: (max: number, reason: string) =>
    log(`[ble.autoConnect] 已达最大尝试轮次 ${max}，放弃（reason=${reason}）`),
  begins: (sn: string, attempt: number, max: number, reason: string) =>
    log(`[ble.autoConnect] 发起自动连接 sn=${sn} 第 ${attempt}/${max} 次（reason=${reason}）`),
  waitsForSdk: (time: number) => log(`[ble.autoConnect] 第 1 级：等 SDK 自主重连，窗口 ${time}ms`),
  sdkReconnected: (sn: string, attempt: number) =>
    log(`[ble.autoConnect] 第 1 级命中：SDK 自主重连成功 sn=${sn}（第 ${attempt} 次）→ 触发自动同步`),
  // The 3.5s is fixed text, so it must be changed by hand if the caller's grace period changes.
  waitsForHandshake: (state: unknown) =>
    log(
      `[ble.autoConnect] 观察窗到期但 SDK 正处于在途握手阶段（state=${state}）→ 给予 3.5s 宽限期继续观察，避免强行打断触发 1005 冲突`,
    ),
  handshakeFailed: () => log('[ble.autoConnect] 宽限期结束 SDK 仍未报 READY → 降级主动编排'),
  sdkFailed: (time: number) =>
    log(
      `[ble.autoConnect] 第 1 级未命中：${time}ms 内 SDK 未报 READY（设备不在范围/原生记忆失效/固件不支持该策略）→ 降级主动编排`,
    ),
  connectedMeanwhile: () => log('[ble.autoConnect] 降级时检测到已连接（SDK 自主重连刚好成功），放弃主动编排'),
  // `sn` may be anything, so a caller can pass the result of an optional lookup; a missing one is
  // printed as "undefined".
  otherConnect: (sn: unknown) => log(`[ble.autoConnect] 降级时已有连接编排在途（sn=${sn}），不重复发起`),
  // Both counts are plain numbers, so the compiler won't notice if they are swapped: 2 and 3 read
  // as the 2nd attempt, with 3 tries in all.
  connected: (sn: string, attempt: number, attempts: number) =>
    log(`[ble.autoConnect] 主动连接成功 sn=${sn}（第 ${attempt} 次，共 ${attempts} 次尝试）→ 触发自动同步`),
  failed: (sn: string, attempt: number, max: number, error: string) =>
    warn(`[ble.autoConnect] 主动连接失败 sn=${sn}（第 ${attempt}/${max} 次）error=${error}`),
  userConnects: () => log('[ble.autoConnect] 编排被用户主动连接抢占 → 静默退出，不重试不推事件'),
  leftToUser: (sn: string, error: string) =>
    warn(`[ble.autoConnect] 自动路径收口（${error}）sn=${sn}：不重新装卡、不重试，等用户在设备页显式重绑`),
  threw: (words: string) => warn(`[ble.autoConnect] 编排异常：${words}`),
  givesUp: (tries: number, error: string) =>
    warn(
      `[ble.autoConnect] 连续 ${tries} 轮失败（最后 error=${error}），停止自动重试，等待用户手动操作或下次进页`,
    ),
  // `wait` is in milliseconds and printed unrounded. The line only announces the retry; the caller
  // has to schedule it.
  retries: (wait: number, error: string) =>
    log(`[ble.autoConnect] ${wait}ms 后重试（上一轮 error=${error}）`),
}
