import type {
  FrameMessage,
  HostCall,
  HostCalls,
  HostEvent,
  HostEvents,
  HostMethod,
  HostReply,
  PageFunctions,
} from '@/features/recorder/bridge'
import type { VisitRecording } from './service'

export type Action = keyof ReturnType<typeof pageScript>

/** Runs in the assistant's page, which gets its source as text. So it may use nothing from outside itself but types. */
export function pageScript() {
  const elementWithId = (id: string) => document.getElementById(id)
  const show = (id: string, ...content: (string | Node)[]) => elementWithId(id)?.replaceChildren(...content)
  const say = (text: string) => show('said', text)
  const make = <Tag extends keyof HTMLElementTagNameMap>(
    tag: Tag,
    fields: Partial<HTMLElementTagNameMap[Tag]>,
  ) => Object.assign(document.createElement(tag), fields)

  /** Does what a tap asks for, and shows the refusal, if any. */
  async function act(action: () => unknown) {
    say('')
    try {
      await action()
    } catch (error) {
      say((error as Error).message)
    }
  }
  const button = (textContent: string, action: () => unknown) =>
    make('button', { textContent, onclick: () => act(action) })

  // Each call is posted at once. It also stands in `queue`, until the host asks for calls that it has missed.
  const waiting = new Map<string | undefined, (reply: HostReply) => void>()
  const phone = (window as { mobileApp?: { postMessage(message: object): void } }).mobileApp
  // oxlint-disable-next-line unicorn/require-post-message-target-origin -- the phone's is no window
  const toPhone = (data: HostCall[]) => phone?.postMessage({ detail: { data } })
  const post = (data: HostCall[]) => (phone ? toPhone(data) : parent.postMessage(data, '*'))
  const newId = () => Math.random().toString(36).slice(2)
  const queue: HostCall[] = []

  /** Posts a call whose answer doesn't matter. */
  function tell(method: HostCall['method'], params = {}, id = newId()) {
    const message: HostCall = { type: 'host.call', id, method, params }
    post([message])
    return message
  }

  /** Posts a call, and returns the host's answer. */
  function call<Method extends HostMethod>(
    method: Method,
    params?: HostCalls[Method]['params'],
    id = newId(),
  ) {
    return new Promise<HostCalls[Method]['data']>((resolve, reject) => {
      queue.push(tell(method, params, id))
      waiting.set(id, ({ ok, data, error }) =>
        ok ? resolve(data as never) : reject(new Error(error ?? 'canceled')),
      )
    })
  }

  async function listRecordings() {
    if (!elementWithId('recordings')) return
    const answer = await fetch('/m/api/visits/audio')
    if (!answer.ok) return show('recordings', '加载失败，请重新打开')
    const recordings: VisitRecording[] = await answer.json()
    const rows = recordings.flatMap(({ name, url }) => [
      name,
      make('audio', { src: url, controls: true, preload: 'metadata' }),
    ])
    show('recordings', ...(rows.length ? rows : ['暂无录音']))
  }

  async function listFiles() {
    const answer = await call('ble.filesList')
    const rows = (Array.isArray(answer) ? answer : (answer.files ?? [])).map(({ name }) =>
      button(`上传 ${name}`, async () => {
        const result = await call('ble.fileDownload', { name })
        say(result.uploaded ? '已上传' : String(result.uploadError))
        await Promise.all([listFiles(), listRecordings()])
      }),
    )
    show('files', ...(rows.length ? rows : ['卡内没有录音']))
  }

  const listeners: { [Type in keyof HostEvents]?: (event: HostEvents[Type]) => void } = {
    'ble.scanStart': () => show('cards', '正在扫描…'),
    'ble.scanSnapshot': ({ devices }) =>
      show(
        'cards',
        ...devices.map(({ sn }) => button(`绑定 ${sn}`, () => call('ble.connect', { deviceId: sn }))),
      ),
    'ble.scanEnd': ({ count }) => count || show('cards', '没有找到录音卡'),
    'ble.bindState'({ sn, state, error, final }) {
      show('link', state === 'ready' ? `已连接 ${sn}` : final ? `连接失败：${error}` : `正在连接 ${sn}…`)
      if (state === 'ready') show('cards')
    },
    'ble.disconnected': () => show('link', '未连接'),
    'ble.unbindState': ({ state, reason }) =>
      show('link', { unbinding: '正在解绑…', completed: '已解绑', failed: `解绑失败：${reason}` }[state]),
    'ble.recordingState': ({ state = 0 }) =>
      show('recording', ['', '未在录音', '正在录音', '录音已暂停'][state]),
    'ble.syncSkipped': ({ reason }) => reason === 'sync_busy' || say(reason),
    'ble.syncProgress': ({ done = 0, total }) =>
      show('sync', total ? `正在同步 ${done + 1}/${total}` : '正在同步…'),
    'ble.syncResult'({ ok, error, uploaded = 0, firstError }) {
      show('sync', ok && !firstError ? `同步完成，上传 ${uploaded} 条` : `同步失败：${error ?? firstError}`)
      if (uploaded) void act(listRecordings)
    },
  }

  const functions: PageFunctions = {
    __drainHostQueue__: () => queue.length && post(queue.splice(0).filter(({ id }) => waiting.has(id))),
    _hostReply(text) {
      const reply: HostReply = JSON.parse(text)
      waiting.get(reply.id)?.(reply)
      waiting.delete(reply.id)
    },
    __hostEvent(text) {
      const event: HostEvent = JSON.parse(text)
      listeners[event.type]?.(event as never)
    },
    __hostCaps: capabilities => void (document.body.dataset.capabilities = capabilities.join(' ')),
  }
  Object.assign(window, functions)
  addEventListener('message', ({ source, data }: MessageEvent<FrameMessage>) => {
    if (source === parent && Object.hasOwn(functions, data?.call))
      functions[data.call](data.argument as never)
  })

  /** The pictures that were picked last. The phone holds them until they are released. */
  let picked = { pickId: '', total: 1 }
  async function showPicked() {
    const pictures = []
    for (let index = 0; index < picked.total; index++) {
      const { name, url } = await call('media.readPicked', { pickId: picked.pickId, index })
      pictures.push(make('img', { alt: name, src: url }))
    }
    show('media', ...pictures)
  }
  async function pick(method: 'media.pick' | 'media.camera') {
    const pickId = newId()
    picked = { pickId, ...(await call(method, { count: 9 }, pickId)) }
    await showPicked()
  }

  const actions = {
    close: () => tell('nav.close'),
    scan: () => call('ble.startScan'),
    stopScan: () => call('ble.stopScan'),
    disconnect: () => call('ble.disconnect'),
    unbind: () => call('ble.unbind'),
    start: () => call('ble.recordStart'),
    pause: () => call('ble.recordPause'),
    resume: () => call('ble.recordResume'),
    stop: () => call('ble.recordStop'),
    files: listFiles,
    sync: () => call('ble.syncFiles'),
    status: () => call('ble.status').then(({ hint, diag }) => show('facts', `${hint}\n${diag}`)),
    async settings() {
      const ask = async (setting: string, field: string) =>
        Reflect.get(await call('ble.deviceSettings', { setting }), field) ?? '-'
      show(
        'facts',
        `电量：${await ask('battery', 'percent')}%\n`,
        `可用存储：${await ask('storage', 'freeMegabytes')} MB\n`,
        `固件：${await ask('firmware', 'version')}`,
      )
    },
    pick: () => pick('media.pick'),
    camera: () => pick('media.camera'),
    read: showPicked,
    release: () => (tell('media.release', picked), show('media')),
    save: () =>
      call('file.save', { url: `${location.origin}/m/guide.txt`, name: '录音卡使用说明' }).then(({ name }) =>
        say(`已保存 ${name}`),
      ),
    listen: () => call('audio.start').then(() => say('手机正在录音…')),
    stopListening: () =>
      call('audio.stop').then(({ url }) => show('media', make('audio', { src: url, controls: true }))),
    cancelListening: () => call('audio.cancel').then(() => say('已放弃录音')),
  }
  for (const [name, action] of Object.entries(actions))
    document.querySelector(`[data-action=${name}]`)?.addEventListener('click', () => act(action))
  void act(listRecordings)
  return actions
}
