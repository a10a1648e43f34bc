import { expect, it, onTestFinished, vi } from 'vitest'
import { enterApp, leaveApp } from '@/testing/phone'

it('opens a web page once for a double tap', async () => {
  onTestFinished(leaveApp)
  const open = vi.fn(async () => {})
  enterApp('android', { '@capacitor/browser': { Browser: { open } } })
  const { openWebView } = await import('./webView')
  const { watchTaps } = await import('@/runtime/taps')
  onTestFinished(watchTaps())
  const link = document.body.appendChild(document.createElement('button'))
  onTestFinished(() => link.remove())
  link.addEventListener('click', () => openWebView('https://example.com/help'))
  for (const detail of [1, 2]) {
    link.dispatchEvent(new MouseEvent('click', { detail, bubbles: true }))
    await new Promise(resolve => setTimeout(resolve, 5))
  }
  expect(open).toHaveBeenCalledOnce()
})
