import { EventEmitter } from 'node:events'
import { onTestFinished, vi } from 'vitest'
import { getIMAccount } from '@/api/login'
import { createImClient } from '@/device/chat'
import { socketClient } from '@/device/chatSocket'
import { useUserStore } from '@/store/modules/user'
import type { Actor } from '@server/core/cast'
import { openSockets, person, signInAs } from '@server/testing'

export const address = '/shopApiPrefix/chat'

/**
 * The app's own chat client, for a demo person who signs in or is kept out (`kickedOut`). `conversationID` is the
 * conversation that others have with him.
 */
export async function chatAs(actor: Actor, who = person(actor)) {
  await openSockets()
  const kickedOut = vi.fn()
  const news = new EventEmitter()
  const chat = await new Promise<ReturnType<typeof socketClient>>(resolve => {
    const ready = () => resolve(client)
    const events = { ready, kickedOut: kickedOut.mockImplementation(ready), tell: news.emit.bind(news) }
    const client = socketClient(address, events)
    void client.login(() => who(getIMAccount, { userId: who.member.userId }))
  })
  onTestFinished(() => void chat.destroy())
  /** Waits for the next event, and returns its data. */
  const next = <T>(event: string) => new Promise<T>(resolve => void news.once(event, resolve))
  return Object.assign(chat, {
    who,
    kickedOut,
    next,
    on: news.on.bind(news),
    conversationID: `C2C${who.member.id}`,
  })
}

/** Signs a demo person in to the app and its chat, for the page under test. */
export async function enterChat(actor: Actor) {
  await openSockets()
  const member = await signInAs(actor)
  await new Promise<void>(resolve => {
    const events = { ready: resolve, kickedOut() {} }
    createImClient({ applicationId: '', address }, events)
    const user = useUserStore()
    void user.IM_LOGIN(user.userData!)
  })
  return member
}
