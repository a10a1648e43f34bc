// Carries the calls of the assistant's page to their handlers, and replies and events back.
import type { EmbeddedPage } from '@/device/embeddedPage'
import {
  CallRefused,
  type FrameMessage,
  type Handlers,
  type HostCall,
  type HostEvent,
  type HostMethod,
  type HostReply,
} from '@/features/recorder/bridge'
import { wordsOf } from '@/features/recorder/errors'
import { oneTimer } from '@/features/recorder/waiting'
import { log } from '@/utils/logger'

const POLL_INTERVAL = 300
const POLL_WINDOW = 4000
const rememberedIds = 100
/** How long an event waits for the page to load. */
const eventLife = 52_000

/** While one of these runs, other calls wait. */
const holding: string[] = [
  'media.pick',
  'media.camera',
  'media.pickOrCamera',
  'media.readPicked',
  'file.save',
]

/** Calls the first of the functions that the page defines. */
const script = (names: string[], argument: unknown, complaint: string) =>
  `(function(){var f=${names.map(name => `window.${name}`).join('||')};` +
  `typeof f==='function'?f(${JSON.stringify(argument)}):console.error(${JSON.stringify(complaint)})})()`

interface Host {
  view: () => Pick<EmbeddedPage, 'send'> | undefined
  handlers: Handlers
  capabilities: () => string[]
  close: () => void
}

export function hostChannel({ view, handlers, capabilities, close }: Host) {
  let state: 'loading' | 'loaded' | 'destroyed' = 'loading'
  let handling: HostCall | undefined
  let pollDeadline = 0
  const pollTimer = oneTimer()
  const handledReqIds = new Set<string>()
  const pendingQueue: HostCall[] = []
  const pendingHostEvents = new Map<string, { event: HostEvent; at: number }>()

  const send = (text: string, message: FrameMessage) => state !== 'destroyed' && view()?.send(text, message)

  function drain() {
    if (handling || state !== 'loaded') return
    send("typeof __drainHostQueue__==='function' && __drainHostQueue__()", { call: '__drainHostQueue__' })
  }

  function armPoll() {
    pollDeadline = Date.now() + POLL_WINDOW
    if (!pollTimer.isSet() && state !== 'destroyed') pollTimer.set(POLL_INTERVAL, poll)
  }

  function poll() {
    if (Date.now() > pollDeadline) return
    pollTimer.set(POLL_INTERVAL, poll)
    drain()
  }

  function replyToH5(reply: HostReply) {
    log(`[replyToH5] id=${reply.id} ok=${reply.ok} canceled=${reply.canceled} error=${reply.error}`)
    const argument = JSON.stringify(reply)
    const complaint = `[host] H5 页面未暴露回执回调(window._hostReply)，回包未送达 id=${reply.id}`
    send(script(['_hostReply', '__hostReply'], argument, complaint), { call: '_hostReply', argument })
  }

  /** Of the events of one type that wait for the page, the newest stays. */
  function pushHostEvent(event: HostEvent) {
    pendingHostEvents.delete(event.type)
    if (state === 'loading') return void pendingHostEvents.set(event.type, { event, at: Date.now() })
    const argument = JSON.stringify(event)
    const complaint = '[host] H5 未暴露事件回调(window.__hostEvent)'
    send(script(['__hostEvent', '_hostEvent'], argument, complaint), { call: '__hostEvent', argument })
  }

  function pushHostCaps() {
    if (state !== 'loaded') return
    const argument = capabilities()
    send(script(['__hostCaps'], argument, '[host] H5 未暴露能力回调(window.__hostCaps)'), {
      call: '__hostCaps',
      argument,
    })
  }

  function pageLoaded() {
    if (state === 'destroyed') return
    state = 'loaded'
    pushHostCaps()
    for (const { event, at } of pendingHostEvents.values())
      if (Date.now() - at <= eventLife) pushHostEvent(event)
    pendingHostEvents.clear()
    drain()
    armPoll()
  }

  async function handle(call: HostCall, method: HostMethod) {
    const { id, params } = call
    if (id) handledReqIds.add(id)
    if (handledReqIds.size > rememberedIds) handledReqIds.delete([...handledReqIds][0])
    if (holding.includes(method)) handling = call
    try {
      const data = await handlers[method](params ?? {}, id)
      if (method !== 'media.release') replyToH5({ id, ok: true, data })
    } catch (error) {
      replyToH5({
        id,
        ok: false,
        ...(error instanceof CallRefused ? error.reply : { error: wordsOf(error) }),
      })
    }
    if (handling === call) finishHandling() // a cancelled call has given the channel up already
  }

  function finishHandling() {
    handling = undefined
    for (const call of pendingQueue.splice(0)) dispatch(call)
    armPoll()
  }

  function dispatch(call?: HostCall) {
    if (!call || state === 'destroyed') return
    const { type, id, method } = call
    if (type === 'host.cancel' || (type === 'host.call' && method === 'host.cancel'))
      return handling && finishHandling()
    if (type !== 'host.call') return
    if (method === 'nav.close') return close()
    if (!method || !Object.hasOwn(handlers, method)) return log(`[host.call] 暂不支持的 method: ${method}`)
    if (id && handledReqIds.has(id)) return
    if (handling && !method.startsWith('audio.')) pendingQueue.push(call)
    else void handle(call, method as HostMethod)
  }

  return {
    armPoll,
    pageLoaded,
    pushHostCaps,
    pushHostEvent,
    getH5Message(calls: unknown) {
      for (const call of [calls].flat()) dispatch(call as HostCall)
      armPoll()
    },
    destroy() {
      state = 'destroyed'
      pollTimer.clear()
    },
  }
}
