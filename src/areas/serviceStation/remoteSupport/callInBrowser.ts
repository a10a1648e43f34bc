/*
 * Plays the video plugin in a browser, outside production. A handler registered under the plugin's
 * name takes a command with JSON text and answers in JSON, while the user picks the outcome on a
 * screen. The granted permission and the caller are kept between commands, so login must come
 * before call for the answer to name the caller.
 */
import { createApp } from 'vue'
import { standIns } from '@/device/nativePlugin'
import { isProduction } from '@/device/platform'
import { getCommonTime } from '@/utils/getCommonTime'
import type { VideoAnswer } from '@/utils/nativeCall'
import CallScreen from './CallScreen.vue'

// A browser has no video plugin, so the user chooses what the plugin and the expert do.

/** Returns the position of the tapped choice. */
function show(title: string, note: string, choices: string[]) {
  // Each screen is a small app in an element of its own. It is taken down before the promise
  // resolves, so the next screen doesn't lie over it.
  const place = document.body.appendChild(document.createElement('div'))
  return new Promise<number>(resolve => {
    const screen = createApp(CallScreen, {
      title,
      note,
      choices,
      onChoose(position: number) {
        screen.unmount()
        place.remove()
        resolve(position)
      },
    })
    screen.mount(place)
  })
}

let isGranted = false
let caller: VideoAnswer['caller']

async function call(text: string): Promise<VideoAnswer> {
  const { callers, ...callModel } = JSON.parse(text)
  const callerStartTime = getCommonTime()
  const outcome = await show(callers[0].name, '正在呼叫…（浏览器模拟）', ['专家接听', '专家忙线', '呼叫失败'])
  // Position 0 is an answered call and goes on below; busy gives 200 and failed gives 404.
  if (outcome) return { code: outcome === 1 ? 200 : 404 }
  const answered = Date.now()
  const ending = await show(callers[0].name, '通话中', ['完成支持', '挂断'])
  // This answer has no code; expertCall recognizes a held call by psConferenceId. The first ending
  // gives callState 1 and hanging up gives 0, and a call of under a second still lasts 1.
  return {
    psConferenceId: `PS${answered}`,
    callState: ending ? 0 : 1,
    callModel,
    caller,
    beCalls: callers,
    callerDeviceInfo: 'browser',
    beCallerDeviceInfo: 'browser',
    callerStartTime,
    answerTime: getCommonTime(answered),
    callerEndTime: getCommonTime(),
    continuedDuration: Math.max(1, Math.floor((Date.now() - answered) / 1000)),
  }
}

const commands: Record<string, (text: string) => VideoAnswer | Promise<VideoAnswer>> = {
  'check-permission': () => ({ code: isGranted ? 200 : 403 }),
  async permission() {
    isGranted = (await show('视频通话', '是否允许使用相机和麦克风？', ['允许', '拒绝'])) === 0
    return { code: isGranted ? 200 : 403 }
  },
  // Keeps the caller for the answer of a later call.
  login: text => ((caller = JSON.parse(text)), { code: 200 }),
  'login-out': () => ({ code: 200 }),
  call,
}

if (!isProduction)
  standIns.scenenativeplugin = async (_, command, text) => JSON.stringify(await commands[command](text))
