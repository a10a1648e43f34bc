import { expect, onTestFinished, test, vi } from 'vitest'
import { switchApps } from '@/testing/page'
import { enterApp, leaveApp, refusal } from '@/testing/phone'

test.each([
  ['allows it', { answer: '{"code":0,"data":{"authCode":"a1"}}' }, 'a1'],
  ['refuses', { answer: '{"code":-1}' }, ''],
  ['comes back without a decision', new Promise(() => {}), ''],
])('a user who is asked for his calendar in another app %s', async (_, answer, code) => {
  onTestFinished(leaveApp)
  vi.useFakeTimers({ toFake: ['setTimeout'] })
  const registerPlugin = () => ({ loginByFeishu: async () => answer })
  enterApp('android', { '@capacitor/core': { registerPlugin } })
  const { askCalendarConsent } = await import('./calendarConsent')
  const consent = askCalendarConsent('cli_1')
  await switchApps()
  await vi.advanceTimersByTimeAsync(5_000)
  expect(await consent).toBe(code)
})

test('a user whose app can’t reach the calendar is told how to save without it', async () => {
  onTestFinished(leaveApp)
  const missing = async () => Promise.reject(refusal('UNIMPLEMENTED', 'plugin is not implemented on android'))
  enterApp('android', { '@capacitor/core': { registerPlugin: () => ({ loginByFeishu: missing }) } })
  const { askCalendarConsent } = await import('./calendarConsent')
  await expect(askCalendarConsent('cli_1')).rejects.toThrow('请关闭“同步飞书日历”后保存')
})
