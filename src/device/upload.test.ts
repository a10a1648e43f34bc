import { expect, it, onTestFinished, vi } from 'vitest'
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
