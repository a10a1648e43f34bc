import { readFile } from 'node:fs/promises'
import { expect, it, onTestFinished, vi } from 'vitest'
import { chooseInBrowser, photo } from '@/testing/files'
import { enterApp, leaveApp } from '@/testing/phone'
import { scanCode as scanInBrowser } from './scanner'

it('opens one camera for a double tap, and another for the next scan', async () => {
  onTestFinished(leaveApp)
  const scanBarcode = vi.fn(async () => ({ ScanResult: `A${scanBarcode.mock.calls.length}` }))
  enterApp('ios', { '@capacitor/core': { registerPlugin: () => ({ scanBarcode }) } })
  const { scanCode } = await import('./scanner')
  const second = vi.fn()
  const first = scanCode()
  void scanCode().then(second)
  expect(await first).toBe('A1')
  expect(await scanCode()).toBe('A2')
  expect(second).not.toHaveBeenCalled()
})

it('reads a photo in the browser once the line is back', async () => {
  vi.spyOn(console, 'error').mockImplementation(() => {})
  async function expectFailure(message: string) {
    const failure = expect(scanInBrowser()).rejects.toThrow(message)
    await vi.waitFor(() => chooseInBrowser(photo()))
    await failure
  }
  await expectFailure('扫码失败，请稍后重试')
  vi.spyOn(globalThis, 'fetch').mockImplementation(
    async address => new Response(await readFile(`.${new URL(String(address), location.href).pathname}`)),
  )
  await expectFailure('未识别到条码')
})
