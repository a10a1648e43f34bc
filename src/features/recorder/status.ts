import dayjs from 'dayjs'
import { getDiagnostics, getHushbox } from '@/device/hushbox/adapter'
import { kept } from '@/store/stored'
import { identity } from './identity'
import { sharedLink } from './link'
import { currentUserId } from './session'
import { sdkSession } from './startup'

const withoutPlugin: Record<string, string> = {
  android: '当前 Android 安装包未编入录音插件 HushboxModule，需将其集成到 App 基座',
  ios: '当前 iOS 安装包未编入录音插件，新选用的本地插件需重新打包并安装',
  web: '当前环境无原生能力（H5/小程序）',
}

function eventStream() {
  const stream = getHushbox()?.isEventStreamReady?.()
  if (!stream) return '未知（js_sdk 未暴露 isEventStreamReady）'
  if (stream.ready) return '已建立（原生 callback 已挂上）'
  return stream.requested ? '已发起但未握手 → callback 为空，事件永不回传' : '未发起'
}

const yes = (value: unknown) => (value ? 'Y' : 'N')

/** Returns whether the recorder can be used, and why not, without a command to the card. */
export function recorderAvailability() {
  const { platform, implSource, native, jsSdk } = getDiagnostics()
  const { uid, seq, initCount, inflight } = sdkSession
  const { blePowerOn } = sharedLink
  const userData = JSON.stringify(kept.userData.get()) ?? ''
  const instance = native.found
    ? `已获取（methods=${native.methods.length}）`
    : native.api
      ? '返回空（未编入当前基座）'
      : '未探测到'
  const lines = [
    `原生插件接口：${native.api ? '有' : '无'}`,
    `HushboxModule 原生实例：${instance}`,
    'js_sdk 模块：已加载',
    `事件流订阅：${eventStream()}`,
    `身份密钥：${identity.ready ? `已就绪（uid=${identity.user} keyId=${identity.keyId || '-'}）` : '未就绪 → 扫描会被拦下（等 H5 推 identity.keypair）'}`,
    `HB.init 次数：${initCount}（uid=${uid || '-'} seq=${seq} inited=${yes(uid)} provider已挂=${yes(uid && !inflight)} 在途=${yes(inflight)}）${initCount > 1 ? '  ★>1：重复 init' : ''}`,
    `蓝牙开关：${blePowerOn === null ? '未知（等 bluetoothState 事件或 ble.checkState 探测）' : blePowerOn ? '开' : '关'}`,
    identity.blockedAt && `最近一次扫描被拦下：${dayjs(identity.blockedAt).format('HH:mm:ss')}`,
  ]
  return {
    available: jsSdk.isAvailable,
    implSource,
    base: '自定义基座',
    runtime: __APP_VERSION__,
    platform,
    userIdentifier: identity.user || currentUserId(),
    identityReady: identity.ready,
    identityKeyId: identity.keyId,
    blePowerOn,
    uidSource: currentUserId() ? 'storage:userData.userId' : '未取到：storage 无 userData 键',
    userDataPreview: userData.length > 160 ? `${userData.slice(0, 160)}…` : userData,
    diag: lines.map(line => (line ? `${line}\n` : '')).join(''),
    hint: jsSdk.isAvailable ? '插件已加载成功，可直接使用下方蓝牙测试' : withoutPlugin[platform],
  }
}
