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
import { log, warn } from '@/utils/logger'

/**
 * Every 300 ms the page is asked for waiting calls, until 4 seconds have passed since the last
 * armPoll.
 */
const POLL_INTERVAL = 300
const POLL_WINDOW = 4000
/**
 * Beyond 100 ids the oldest is forgotten, and a repeat of that one would run again.
 */
const rememberedIds = 100
/** How long an event waits for the page to load. */
const eventLife = 52_000

/** The calls during which other calls wait. */
const holding: string[] = [
  'media.pick',
  'media.camera',
  'media.pickOrCamera',
  'media.readPicked',
  'file.save',
]

/** A script that calls the first of these functions that the page defines. */
const script = (names: string[], argument: unknown, complaint: string) =>
  `(function(){var f=${names.map(name => `window.${name}`).join('||')};` +
  `typeof f==='function'?f(${JSON.stringify(argument)}):console.error(${JSON.stringify(complaint)})})()`

/** The shape of a reply's data for the log, without its values. */
const outlineOf = (data: unknown) =>
  Array.isArray(data) ? `array:${data.length}` : Object.keys(data ?? {}).join()

interface Host {
  view: () => Pick<EmbeddedPage, 'send'> | undefined
  handlers: Handlers
  capabilities: () => string[]
  close: () => void
}

export function hostChannel({ view, handlers, capabilities, close }: Host) {
  let state: 'loading' | 'loaded' | 'destroyed' = 'loading'
  // The call from the holding list that is now under way. While it is set, drain asks for nothing
  // and dispatch queues all but audio calls.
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
    // A timer that is already set stays as it is. Only the deadline moves, so frequent calls
    // neither delay the next poll nor start a second round.
    if (!pollTimer.isSet() && state !== 'destroyed') pollTimer.set(POLL_INTERVAL, poll)
  }

  function poll() {
    if (Date.now() > pollDeadline) return
    // Set again before draining, so polling goes on while the page loads or a call holds the
    // others, although drain does nothing then.
    pollTimer.set(POLL_INTERVAL, poll)
    drain()
  }

  function replyToH5(reply: HostReply) {
    const { id, ok, canceled, error, data } = reply
    log(`[replyToH5] id=${id} ok=${ok} canceled=${canceled} error=${error} data=${outlineOf(data)}`)
    if (state === 'destroyed' || !view()) return warn(`[replyToH5] 子 webview 不可用，无法回传: ${id}`)
    // The reply is put into JSON here and once more in the script, so the page receives a string
    // to parse. The capabilities are put into JSON once and arrive as an array.
    const argument = JSON.stringify(reply)
    const complaint = `[host] H5 页面未暴露回执回调(window._hostReply)，回包未送达 id=${id}`
    send(script(['_hostReply', '__hostReply'], argument, complaint), { call: '_hostReply', argument })
  }

  /** Sends an event to the page. While the page loads, the newest event of each type waits. */
  function pushHostEvent(event: HostEvent) {
    // Deleting first puts a newer event at the end of the map, so waiting events go out in the
    // order of their latest arrival.
    pendingHostEvents.delete(event.type)
    if (state === 'loading') {
      warn(`[pushHostEvent] 页面未就绪，事件暂存 type=${event.type}`)
      return void pendingHostEvents.set(event.type, { event, at: Date.now() })
    }
    const argument = JSON.stringify(event)
    const complaint = '[host] H5 未暴露事件回调(window.__hostEvent)'
    send(script(['__hostEvent', '_hostEvent'], argument, complaint), { call: '__hostEvent', argument })
  }

  function pushHostCaps() {
    if (state !== 'loaded') return
    const argument = capabilities()
    log(`[pushHostCaps] ${argument}`)
    send(script(['__hostCaps'], argument, '[host] H5 未暴露能力回调(window.__hostCaps)'), {
      call: '__hostCaps',
      argument,
    })
  }

  function pageLoaded() {
    if (state === 'destroyed') return
    // Must come before the pushes below: pushHostCaps does nothing in any other state, and
    // pushHostEvent would store the events again.
    state = 'loaded'
    pushHostCaps()
    if (pendingHostEvents.size) log(`[pushHostEvent] caps 就绪后补发积压事件 ${pendingHostEvents.size}`)
    // An event stored 53 seconds ago is dropped, one stored 52 seconds ago is still sent. Sending
    // deletes the entry during the loop, which a Map allows.
    for (const { event, at } of pendingHostEvents.values())
      if (Date.now() - at <= eventLife) pushHostEvent(event)
      else warn(`[pushHostEvent] 事件重投超次数，丢弃 type=${event.type}`)
    pendingHostEvents.clear()
    drain()
    armPoll()
  }

  async function handle(call: HostCall, method: HostMethod) {
    const { id, params } = call
    // Noted before the handler runs, so a repeat that comes during the work is dropped as well.
    if (id) handledReqIds.add(id)
    // A Set keeps the order of insertion, so its first entry is the oldest: the 101st id pushes
    // out the first.
    if (handledReqIds.size > rememberedIds) handledReqIds.delete([...handledReqIds][0])
    if (holding.includes(method)) handling = call
    try {
      const data = await handlers[method](params ?? {}, id)
      // A successful release gets no reply, but a failed one is answered below.
      if (method !== 'media.release') replyToH5({ id, ok: true, data })
    } catch (error) {
      if (!(error instanceof CallRefused)) warn(`[${method}] 执行失败 id=${id}`)
      replyToH5({
        id,
        ok: false,
        ...(error instanceof CallRefused ? error.reply : { error: wordsOf(error) }),
      })
    }
    if (handling === call) finishHandling() // a cancelled call no longer holds up the others
  }

  function finishHandling() {
    handling = undefined
    // The queue is emptied before its calls are dispatched. If the first of them holds the channel
    // again, the rest go back into the queue in their old order.
    for (const call of pendingQueue.splice(0)) dispatch(call)
    armPoll()
  }

  function dispatch(call: HostCall) {
    if (state === 'destroyed') return
    const { type, id, method } = call
    // Frees the queue whichever id it names. The handler of the held call is not stopped, and its
    // reply still goes out when it ends.
    if (type === 'host.cancel' || (type === 'host.call' && method === 'host.cancel')) {
      log(`[host.cancel] id=${(call.params as { id?: string } | undefined)?.id ?? id}`)
      return handling && finishHandling()
    }
    if (type !== 'host.call') return
    if (method === 'nav.close') return close()
    // Only own keys count, so an inherited name such as "constructor" is no method.
    if (!method || !Object.hasOwn(handlers, method)) return warn(`[host.call] 暂不支持的 method: ${method}`)
    // An id is noted only when its call starts. Two equal calls can therefore both wait in the
    // queue, and the second is dropped here when its turn comes.
    if (id && handledReqIds.has(id)) return log(`[host.call] 重复，丢弃 id=${id}`)
    if (handling && !method.startsWith('audio.')) pendingQueue.push(call)
    else void handle(call, method as HostMethod)
  }

  return {
    armPoll,
    pageLoaded,
    pushHostCaps,
    pushHostEvent,
    getH5Message(posted: unknown) {
      // Takes one message or an array of them, and leaves out empty entries.
      const calls = [posted].flat().filter(Boolean) as HostCall[]
      const fresh = calls
        .filter(({ id }) => !id || !handledReqIds.has(id))
        .map(call => call.method ?? call.type)
      log(`[getH5Message] 收到 ${calls.length} 条，新 ${fresh.length} 条 ${fresh}`)
      for (const call of calls) dispatch(call)
      armPoll()
    },
    destroy() {
      // From here on send, armPoll and dispatch do nothing, so a handler that ends late reaches no
      // page.
      state = 'destroyed'
      pollTimer.clear()
    },
  }
}
