import { nativePlugin } from '@/device/nativePlugin'
import { platform } from '@/device/platform'
import { console_tag } from '@/utils/logger'

interface Person {
  userID: number | string
  name: string
}

/** The commands of the video service for remote experts, with their parameters. */
interface Commands {
  'check-permission': void
  permission: void
  login: Person
  /** `orderId` is the service order's number, the others are the ids of the assistance and its record. */
  call: { callers: Person[]; orderId: string; aOrderId: string; rOrderId: string }
  'login-out': void
}

/**
 * `code` is 200 if the permission was granted or the call was placed, and 404 with a `msg` if not. The other fields describe
 * a call that has ended.
 */
export interface VideoAnswer {
  code?: number
  msg?: string
  psConferenceId?: string
  callState?: number
  callModel?: { orderId: string; rOrderId: string }
  caller?: Person
  beCalls?: Person[]
  callerStartTime?: string
  callerEndTime?: string
  answerTime?: string
  continuedDuration?: number
  callerDeviceInfo?: string
  beCallerDeviceInfo?: string
}

/** Sends a command to the video service. Returns an empty object if the phone doesn't have the service. */
export async function getAllFun<Command extends keyof Commands>(
  command: Command,
  ...[parameters]: Commands[Command] extends void ? [] : [Commands[Command]]
): Promise<VideoAnswer> {
  try {
    const text = parameters ? JSON.stringify(parameters) : ''
    return JSON.parse(await nativePlugin('scenenativeplugin').call('sceneNativeCall', command, text)) ?? {}
  } catch (error) {
    console_tag(`[video] ${command}: ${error}`)
    return {}
  }
}

/** Signs in on Android. An iPhone does so with each call. */
export async function signInToVideo({ userId, username }: { userId: number; username: string }) {
  if (platform() !== 'android') return
  const { code } = await getAllFun('check-permission')
  if (code === 200) await getAllFun('login', { userID: userId, name: username })
}
