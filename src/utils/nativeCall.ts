import { nativePlugin } from '@/device/nativePlugin'
import { platform } from '@/device/platform'
import { console_tag } from '@/utils/logger'

interface Person {
  userID: number | string
  name: string
}

/** The commands of the remote expert video service, with their parameters. */
interface Commands {
  'check-permission': void
  permission: void
  login: Person
  /** `orderId` is the service order's number; the other two are those of the assist and its record. */
  call: { callers: Person[]; orderId: string; aOrderId: string; rOrderId: string }
  'login-out': void
}

/** `code` 200: granted, or the call was placed; 404: refused, with `msg`. After a call comes its record. */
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

/** Without the service on the phone the answer is empty. */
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

/** Android only: an iPhone signs in when it places a call. */
export async function signInToVideo({ userId, username }: { userId: number; username: string }) {
  if (platform() !== 'android') return
  const { code } = await getAllFun('check-permission')
  if (code === 200) await getAllFun('login', { userID: userId, name: username })
}
