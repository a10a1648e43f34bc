/*
 * Tests the version comparison and the whole update of the knowledge app, from the offer to the
 * saved version number. fetch is replaced: object URLs are served from Node's own registry, and
 * other addresses go to the test server or to an answer prepared by the test. A timer plays the
 * user who confirms each dialog, and the collected texts show how far an update got.
 */
import 'fake-indexeddb/auto'
import { resolveObjectURL } from 'node:buffer'
import { strToU8, zipSync } from 'fflate'
import { beforeEach, describe, expect, it, onTestFinished, vi } from 'vitest'
import { Directory, Filesystem } from '@capacitor/filesystem'
import { cast } from '@server/core/cast'
import { backend, http, person } from '@server/testing'
import type { HttpRequest } from '@/device/http'
import { storage } from '@/device/storage'
import { shownModals } from '@/runtime/feedback'
import { checkAndUpdate, compareVersion, quilletFolder } from './upgradeQuillet'

it.each([
  ['1.10', '1.9', true],
  ['v1.2.', '1.2', true],
  ['1.2', '1.2.1', false],
  ['1.2.0', '1.2', true],
  ['', '1.0', false],
])('%s is at least %s: %s', (first, second, isAtLeast) => {
  expect(compareVersion(first, second)).toBe(isAtLeast)
})

describe('checkAndUpdate', () => {
  // Wrapped in a mock so that a test can replace a single answer and leave the later ones to http.
  const server = vi.fn(http)
  beforeEach(() => {
    const { access_token, additional_user } = person(cast.salesperson).session
    storage.set('Token', access_token)
    storage.set('userData', additional_user)
    vi.spyOn(globalThis, 'fetch').mockImplementation(async (address, request) => {
      // This gives undefined for an address that isn't a registered object URL, and such a request
      // goes on to the server.
      const file = resolveObjectURL(String(address))
      return file ? new Response(await file.arrayBuffer()) : server(String(address), request as HttpRequest)
    })
  })

  /** Confirms each dialog, and returns their texts. */
  async function run() {
    const dialogs: (string | undefined)[] = []
    // checkAndUpdate waits for an answer to each dialog, so without this timer it would never
    // finish.
    const user = setInterval(() => {
      const [dialog] = shownModals
      if (dialog) dialogs.push(dialog.content)
      dialog?.answer(true)
    })
    await checkAndUpdate()
    clearInterval(user)
    return dialogs
  }

  it('puts the newest package on the phone, once', async () => {
    // Each dialog shows the whole log so far, so every text contains the one before it.
    expect(await run()).toEqual([
      '下载更新包成功',
      '下载更新包成功\n解压更新包成功',
      '下载更新包成功\n解压更新包成功\n保存版本号成功',
    ])
    expect(storage.get('quillet_h5_version')).toBe('1.0.0')
    const path = `${quilletFolder}/web/index.html`
    const { data } = await Filesystem.readFile({ path, directory: Directory.Data })
    expect(Buffer.from(data as string, 'base64').toString()).toContain('知识库')
    // The installed version now equals the offered one, so the second run ends before its first
    // dialog.
    expect(await run()).toEqual([])
  })

  it.each([
    ['is missing', async () => new Response('', { status: 404 }), '下载更新包失败，状态码：404'],
    [
      'gets lost',
      () => Promise.reject(new Error('lost')),
      '下载更新包失败：{"message":"下载失败：网络错误"}',
    ],
    ['was changed', async () => new Response('x'), '解压更新包失败：{"message":"更新包签名无效"}'],
  ])('keeps the old package when the new one %s', async (_, answer, told) => {
    server.mockImplementationOnce(answer)
    expect((await run()).at(-1)).toContain(told)
    expect(storage.get('quillet_h5_version')).toBe('')
  })

  it('says when the version could not be kept', async () => {
    // save reports a failure by returning an error, not by throwing, so the spy resolves with one.
    vi.spyOn(storage, 'set').mockResolvedValue(new Error('full'))
    expect((await run()).at(-1)).toContain('保存版本号失败：{"message":"full"}')
  })

  it('tells what the server said instead of a package', async () => {
    // The answer holds no package data, which the message renders as null.
    vi.spyOn(backend, 'request').mockResolvedValueOnce(Response.json({ code: 500, data: {} }))
    expect(await run()).toEqual(['获取更新包信息失败：null'])
  })
})

it.each([
  ['https://files.example/quillet.zip', '保存版本号成功'],
  ['http://files.example/quillet.zip', '更新包下载地址不安全，跳过更新'],
])('without a key to check it with, a package at %s ends with "%s"', async (url, told) => {
  vi.stubEnv('VITE_UPDATE_KEY', '')
  vi.stubEnv('VITE_SERVER_URL', 'https://api.example/')
  // Makes the imports below load fresh modules under the stubbed environment. The transport, the
  // storage and shownModals must come from these fresh copies too, since the ones imported at the
  // top belong to another set of modules.
  vi.resetModules()
  onTestFinished(() => (vi.unstubAllEnvs(), void vi.resetModules()))
  const { setTransport } = await import('@/api/operation')
  setTransport(async () => ({ code: 200, data: { data: { version: '2.0.0', url } } }))
  const file = zipSync({ 'web/index.html': strToU8('') })
  vi.spyOn(globalThis, 'fetch').mockImplementation(async address => {
    const part = resolveObjectURL(String(address))
    return new Response(part ? await part.arrayBuffer() : file)
  })
  // The fresh storage is loaded before the updater reads the installed version from it.
  await (await import('@/device/storage')).loadStorage()
  const { shownModals } = await import('@/runtime/feedback')
  const { checkAndUpdate } = await import('./upgradeQuillet')
  const dialogs: string[] = []
  const user = setInterval(() => shownModals.forEach(one => (dialogs.push(one.content!), one.answer(true))))
  await checkAndUpdate()
  clearInterval(user)
  expect(dialogs.at(-1)).toContain(told)
})
