import { createBackend } from '@server/app'
import { expect, it, onTestFinished, vi } from 'vitest'

it("passes on what is meant for another maker's server, with all that the app has sent", async () => {
  vi.stubEnv('KORVEL_SERVERS', 'api/4s=http://localhost:8080/gateway/')
  const fetch = vi
    .spyOn(globalThis, 'fetch')
    .mockResolvedValue(new Response('{"code":40902}', { status: 409 }))
  onTestFinished(() => void vi.unstubAllEnvs())
  onTestFinished(() => fetch.mockRestore())

  const app = createBackend()
  const sent = { method: 'POST', headers: { Orgid: '7' }, body: '{"remark":"急"}' }
  const answer = await app.request('/api/4s/app/v1/orders?page=2', sent)
  expect([answer.status, await answer.json()]).toEqual([409, { code: 40902 }])
  const request = fetch.mock.calls[0][0] as Request
  expect(request).toMatchObject({
    method: 'POST',
    url: 'http://localhost:8080/gateway/api/4s/app/v1/orders?page=2',
  })
  expect([request.headers.get('Orgid'), await request.text()]).toEqual(['7', sent.body])

  await app.request('/api/4swap/x')
  expect(fetch).toHaveBeenCalledOnce()
})
