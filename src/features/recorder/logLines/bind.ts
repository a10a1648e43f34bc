// The log lines of a connect's attempts. Of keys and signatures they tell only whether they exist.
import { log, warn } from '@/utils/logger'

export const logLine = {
  // `time` is the whole budget in milliseconds, not the time by which it was exceeded.
  overdue: (sn: string, time: number) =>
    warn(
      `[ble.connect] 编排总预算超时（${time}ms）sn=${sn} → 强制收口（内部可能有 await 永不 settle 的步骤）`,
    ),
  connectEnded: (sn: string) =>
    log(`[ble.connect] 闸已被抢占/释放（sn=${sn}）→ 本编排静默收口，不再下发任何命令`),
  bound: (sn: string, attempt: number, max: number) =>
    log(`[ble.connect] 绑定成功 sn=${sn}（第 ${attempt}/${max} 次）`),
  failed: (sn: string, attempt: number, max: number, error: string) =>
    warn(`[ble.connect] 第 ${attempt}/${max} 次失败 sn=${sn} error=${error}`),
  cardNoBindingMark: () => warn('[ble.connect] 自动路径：1014 卡内无绑定 → 不做重新装卡，收口等用户手动重绑'),
  // `left` counts the tries that are given up: with 3 allowed and a stop after the first, the
  // caller has to pass 2.
  hopeless: (error: string, left: number) =>
    warn(`[ble.connect] 不可重试错误（${error}），立即收口，剩余 ${left} 次不再尝试`),
  givesUp: (sn: string, attempts: number, error: string) =>
    warn(`[ble.connect] 绑定失败 sn=${sn}，共尝试 ${attempts} 次，最后错误=${error}`),
  // Takes the ids only, never the key pair itself, so the keys can't reach the log from here. An
  // empty `keyId` shows as "-".
  freshKeys: (user: string, keyId: string) =>
    log(`[ble.connect] 装卡前取新钥 ok uid=${user} keyId=${keyId || '-'}（解绑后延后轮换，避免 1202）`),
  oldKeys: () =>
    warn('[ble.connect] 装卡前取新钥失败：仍用现有密钥装卡（若服务端已删旧钥，本次装卡可能验签失败）'),
  cannotPrewarm: () => log('[ble.connect] 跳过身份预注入（插件无 prewarmIdentity，回落事件往返）'),
  // The session's user comes first and the owner of the keys second. Both are strings, so swapping
  // them would compile and blame the wrong side.
  foreignKeys: (user: string, owner: string) =>
    warn(`[ble.connect] 预注入跳过密钥对（会话uid=${user} 密钥uid=${owner} 不匹配）`),
  nothingToPrewarm: () => log('[ble.connect] 跳过身份预注入（本地无签名/密钥对缓存，回落事件往返）'),
  // The flags are typed as booleans so that a caller has to reduce the signature and the keys to
  // yes or no first. Passing the values themselves would print them.
  prewarmed: (sn: string, hasSignature: boolean, hasKeys: boolean) =>
    log(`[ble.connect] 身份材料预注入完成 sn=${sn} sig=${hasSignature} keyPair=${hasKeys}`),
  prewarmOverdue: (time: number) =>
    warn(`[ble.connect] 身份预注入总预算超时（${time}ms）→ 跳过预注入，继续连接（回落事件往返取材料）`),
  // Three booleans follow each other, so their order matters: bound already, fast reconnect
  // failed, `reconnectLast` offered. For a bound card whose fast reconnect has failed, the call
  // begins with `sn, true, true`.
  mayNotBind: (sn: string, isBound: boolean, reconnectFailed: boolean, isOffered: boolean) =>
    warn(
      `[ble.connect] 自动路径拒绝重新装卡 sn=${sn}（alreadyBound=${isBound}，fastPathFailed=${reconnectFailed}，reconnectLast可用=${isOffered}）→ 本次不下发任何命令`,
    ),
  reconnects: () => log('[ble.connect] 上一轮已 BOUND，本轮改用 reconnectLast 复用绑定关系（规避 1005）'),
  bindsAnew: () =>
    log(
      '[ble.connect] reconnectLast 快速路径已失败过 → 本轮改走 connect(device) 重新装卡（device 为补扫得到的当批新鲜对象）',
    ),
  readyAlready: (sn: string) =>
    log(`[ble.connect] 收到 1005 冲突，但实际已处于 READY 态，直接收敛为成功 sn=${sn}`),
  reconnectFailed: (error: string) =>
    warn(
      `[ble.connect] reconnectLast 快速路径失败（error=${error}）→ 后续轮次改为补扫 + connect(device) 重新装卡`,
    ),
  // An empty `error` stands for success, as `ok` is derived from it: "" prints ok=true, and "1005"
  // prints ok=false followed by the code. A failure without a code therefore needs some other word
  // here, or it would be logged as a success.
  attemptEnded: (sn: string, error: string) =>
    log(`[ble.connect] 单次尝试结束 sn=${sn} ok=${!error} ${error}`),
  restarts: (error: string) => warn(`[ble.connect] 会话已中止（${error}），close + 重新 init 后再试`),
}
