import { expect, it, onTestFinished } from 'vitest'
import { enterApp, leaveApp } from '@/testing/phone'

it("an iPhone's pages lose their session with the user's", async () => {
  onTestFinished(leaveApp)
  const [own, ofPages] = [new Map<string, string>(), new Map<string, string>()]
  const CapacitorCookies = {
    async setCookie({ key, value, expires }: Record<'key' | 'value' | 'expires', string>) {
      if (expires) own.delete(key)
      else own.set(key, value)
      for (const [name, text] of own) ofPages.set(name, text)
    },
    async deleteCookie({ key }: { key: string }) {
      if (own.delete(key)) ofPages.delete(key)
    },
  }
  enterApp('ios', { '@capacitor/core': { CapacitorCookies } })
  const { clearCookies, setCookies } = await import('./cookies')
  expect(await setCookies('https://host.example/m/', { session: '1', other: '2' })).toEqual([])
  await clearCookies('https://host.example/m/', ['session'])
  expect([...ofPages]).toEqual([['other', '2']])
})
