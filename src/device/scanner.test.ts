import { expect, it, onTestFinished, vi } from 'vitest'
import { enterApp, leaveApp } from '@/testing/phone'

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
