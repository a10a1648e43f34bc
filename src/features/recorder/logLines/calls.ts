// The log lines of the page's calls and scans.
import { log, warn } from '@/utils/logger'

export const logLine = {
  scanWithoutKeys: () => warn('[ble.startScan] 拦下：密钥未到位（H5 未推 identity.keypair 或推送失败）'),
  usesUsersScan: () =>
    log('[ble.connect] 用户扫描进行中 → 补扫搭车（不 stopScan/startScan，不打断用户扫描）'),
  sighted: (sn: string) => log(`[ble.connect] 补扫提前命中目标设备 sn=${sn} → 提前结束补扫`),
  // `left` is the number of cards that remain after the removal, so the caller has to count them
  // after pruning, not before.
  pruned: (gone: number, left: number) =>
    log(`[Hushbox] 缓存剪枝：移除 ${gone} 台过期设备（剩余 ${left} 台）`),
  busy: (sn: string, age: number) =>
    warn(`[ble.connect] 上一轮连接尚未收口（sn=${sn} 已持续 ${age}ms），拒绝新的连接请求`),
  sameCard: (sn: string) => log(`[ble.connect] 已连接同一台 sn=${sn}，直接回成功（规避 1005 重复绑定）`),
  connectWithoutKeys: () =>
    warn('[ble.connect] 拦下：用户密钥未推送（H5 未发 identity.keypair）→ SDK 鉴权必以 1013/1015 失败'),
  // `hbAcquireLinkGate` calls this before it releases the gate, while the replaced connect can
  // still be read. `sn` and `age` thus belong to the automatic connect that loses its place, not
  // to the user's.
  preempts: (sn: string, age: number) =>
    warn(
      `[ble.gate] 用户主动连接抢占后台自动连接：被顶掉的占用 sn=${sn} 已持续 ${age}ms（其编排将自行收口）`,
    ),
  preempted: (sn: string) => log(`[ble.connect] 已抢占后台自动连接（原占用 sn=${sn}），本次用户连接优先执行`),
  unbindWithoutLink: () => warn('[ble.unbind] 拦下：当前未连接，unbind 必回 1008（须先连上设备再解绑）'),
  unbindAccepted: (sn: string) =>
    log(
      `[ble.unbind] 命令已受理 sn=${sn}（锁存/设备缓存保留，等 unbindingState 终态再清——避免 failed 时误判未装卡触发 1202）`,
    ),
  recordWithoutLink: () => warn('[ble.record] 拦下：当前未连接，录音命令必回 1101'),
  // Prints the whole call, so that the log shows what came in place of a name. `JSON.stringify`
  // throws on circular values and bigints, so pass plain message data only.
  nameless: (params: unknown) =>
    warn(`[ble.fileDownload] 拦下：缺 name（须来自 ble.filesList 结果），msg=${JSON.stringify(params)}`),
  // The 12s is fixed text and has to match the time that the caller waits.
  queryUnanswered: () =>
    warn(
      '[ble.deviceSettings] 查询 12s 无回执（本设备已知坑：回调可能不返回且占用命令通道，后续命令可能短暂 1106，稍候即可）',
    ),
}
