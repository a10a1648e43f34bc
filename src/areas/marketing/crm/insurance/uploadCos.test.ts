import { beforeEach, expect, it } from 'vitest'
import type { Http } from '@/device/http'
import { storage } from '@/device/storage'
import { shownLoadings } from '@/runtime/feedback'
import { cast } from '@server/core/cast'
import { backend, http, person } from '@server/testing'
import { encodeKey, uploadCos } from './uploadCos'

beforeEach(() => storage.set('Token', person(cast.salesperson).session.access_token))

const pathOf = (address: string) => address.replace(/.*ApiPrefix/, '')

it('stores a file in the object storage, which never sees the session', async () => {
  const sent: Parameters<Http>[1][] = []
  const send: Http = (url, request) => {
    sent.push(request)
    return http(url, request)
  }
  const { url, name } = await uploadCos([new File(['plan'], 'scan.final.PDF')], send)
  expect(name).toBe('scan.final.PDF')
  expect(url).toMatch(/\/uploads\/.+\.PDF$/)
  expect(await (await backend.request(pathOf(url))).text()).toBe('plan')
  expect(sent[0].headers).toEqual({})
  const fields = [...(sent[0].body as FormData).keys()]
  expect(fields.at(-1)).toBe('file')
  expect(fields).not.toContain('x-cos-security-token')

  // The permission holds for one upload.
  expect((await http(url.replace(/\/uploads.*/, ''), sent[0])).status).toBe(403)
})

it.each([
  ['refused', () => Promise.resolve(new Response(null, { status: 403 }))],
  ["taken by a hotel's network", () => Promise.resolve(new Response('<html>Wi-Fi</html>'))],
  ['lost', () => Promise.reject(new TypeError('Failed to send'))],
])('says so when the file was %s', async (_, send) => {
  await expect(uploadCos([new File([''], 'plan')], send)).rejects.toThrow()
  expect(shownLoadings).toEqual([])
})

it("keeps the folders of an object's name, and encodes the rest", () => {
  expect(encodeKey("a/b c(1)!'*.pdf")).toBe('a/b%20c%281%29%21%27%2A.pdf')
})
