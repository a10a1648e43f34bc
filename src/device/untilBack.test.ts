import { expect, onTestFinished, test, vi } from 'vitest'
import { switchApps } from '@/testing/page'
import { enterApp, leaveApp } from '@/testing/phone'

test('whoever comes back from WeChat without a decision can go on', async () => {
  onTestFinished(leaveApp)
  vi.useFakeTimers({ toFake: ['setTimeout'] })
  const silent = () => new Promise(() => {})
  const registerPlugin = () => ({ authorise: silent, sharePicture: silent })
  enterApp('android', { '@capacitor/core': { registerPlugin } })
  const { wechatSignIn } = await import('./wechatSignIn')
  const { shareToWechat } = await import('./wechatShare')
  const answers = Promise.allSettled([
    wechatSignIn(),
    shareToWechat({ title: '海报', scene: 'WXSceneSession', picture: 'data:,' }),
  ])
  await switchApps()
  await vi.advanceTimersByTimeAsync(10_000)
  expect((await answers).map(one => one.status)).toEqual(['rejected', 'fulfilled'])
})
