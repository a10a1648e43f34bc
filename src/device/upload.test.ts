import { expect, it, onTestFinished, vi } from 'vitest'
import { enterApp, leaveApp, phoneFiles } from '@/testing/phone'
import { sendForm } from './upload'

it('gives up an upload once the line is silent, not while it still carries it', async () => {
  const all: LineInBrowser[] = []
  class LineInBrowser extends EventTarget {
    upload = new EventTarget()
    timeout = 0
    status = 200
    response = '{}'
    open() {}
    setRequestHeader() {}
    send() {
      all.push(this)
    }
  }
  vi.stubGlobal('XMLHttpRequest', LineInBrowser)
  const now = vi.spyOn(performance, 'now').mockReturnValue(1000)
  onTestFinished(() => void vi.unstubAllGlobals())

  const answer = sendForm('/a', new FormData(), { method: 'POST', headers: { a: 'b' }, timeOut: 180_000 })
  const [sent] = all
  expect(sent.timeout).toBe(180_000)
  now.mockReturnValue(171_000)
  sent.upload.dispatchEvent(new ProgressEvent('progress', { loaded: 1, total: 2 }))
  expect(sent.timeout).toBe(350_000)
  sent.dispatchEvent(new Event('loadend'))
  expect((await answer).status).toBe(200)
})

it('a form leaves a phone as it was filled in', async () => {
  const { files, plugins } = phoneFiles('ios')
  const sent: Promise<FormData>[] = []
  const uploadFile = async ({ path, headers }: { path: string; headers: Record<string, string> }) => {
    const body = Buffer.from(files.get(path.slice('file://'.length))!, 'latin1')
    sent.push(new Response(body, { headers }).formData())
    return { responseCode: '200', response: '' }
  }
  Object.assign(plugins['@capacitor/file-transfer'].FileTransfer, { uploadFile })
  enterApp('ios', plugins)
  onTestFinished(leaveApp)
  const { sendForm } = await import('./upload')
  const form = new FormData()
  form.append('note', '第一行\r\n"第二行"')
  form.append(
    'file',
    new File([new Uint8Array([0, 13, 10, 45, 45, 255])], '语音 1.m4a', { type: 'audio/mp4' }),
  )
  await sendForm('https://host.example/a', form, { method: 'POST', headers: {}, timeOut: 1000 })

  const received = await sent[0]
  expect(received.get('note')).toBe('第一行\r\n"第二行"')
  const file = received.get('file') as File
  expect([file.name, file.type]).toEqual(['语音 1.m4a', 'audio/mp4'])
  expect([...new Uint8Array(await file.arrayBuffer())]).toEqual([0, 13, 10, 45, 45, 255])
})
