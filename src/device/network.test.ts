import { expect, it, onTestFinished } from 'vitest'
import { enterApp, leaveApp } from '@/testing/phone'

it('tells a new line apart from a change of the signal, also where it follows another without a gap', async () => {
  onTestFinished(leaveApp)
  let change!: (status: object) => void
  const wifi = { connected: true, connectionType: 'wifi' }
  const cellular = { connected: true, connectionType: 'cellular' }
  const Network = {
    getStatus: async () => wifi,
    addListener: async (_: string, listener: typeof change) => void (change = listener),
  }
  enterApp('android', { '@capacitor/network': { Network } })
  const { onNetworkChange } = await import('./network')
  const told: unknown[] = []
  await onNetworkChange((...news) => told.push(news))
  const notLetIn = { ...wifi, connected: false }
  for (const status of [wifi, cellular, cellular, notLetIn, wifi]) change(status)
  expect(told).toEqual([
    ['wifi', false],
    ['cellular', true],
    ['cellular', false],
    ['wifi', false],
    ['wifi', true],
  ])
})
