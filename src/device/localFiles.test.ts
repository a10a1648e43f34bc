import { afterEach, expect, it, onTestFinished, vi } from 'vitest'
import { enterApp, leaveApp, refusal } from '@/testing/phone'
import { saveToAlbum } from './album'
import { choosePictures } from './camera'
import { cleanName, downloadFile, nameIn } from './localFiles'
import { PermissionRefused } from './permissions'
import { simulate } from './platform'

afterEach(() => vi.restoreAllMocks())

it.each([
  ['https://files.example/a/%E5%90%88%E5%90%8C.pdf?x=1/2#top', '合同.pdf'],
  ['https://files.example/100%.pdf', '100%.pdf'],
  ['https://files.example/..%2F..%2Fsecret', '.._.._secret'],
  ['https://files.example/%2E%2E', 'download'],
  ['https://files.example/', 'download'],
])('names the file of %s with one clean segment', (address, name) => {
  expect(cleanName(nameIn(address))).toBe(name)
})

it('tells the progress of a download, and why one failed', async () => {
  vi.spyOn(globalThis, 'fetch')
    .mockResolvedValueOnce(new Response('1234', { headers: { 'Content-Length': '4' } }))
    .mockResolvedValueOnce(new Response('', { status: 404 }))
    .mockRejectedValueOnce(new TypeError('Failed to fetch'))
  const onProgress = vi.fn()
  expect(await downloadFile('/a.pdf', { onProgress })).toMatchObject({ name: 'a.pdf' })
  expect(onProgress).toHaveBeenLastCalledWith(1)
  await expect(downloadFile('/a.pdf')).rejects.toThrow('下载失败，状态码：404')
  await expect(downloadFile('/a.pdf')).rejects.toThrow('下载失败：网络错误')
})

it('tells a refused permission from other failures', async () => {
  vi.spyOn(globalThis, 'fetch').mockRejectedValue(new TypeError('Failed to fetch'))
  await expect(saveToAlbum('/a.png')).rejects.not.toBeInstanceOf(PermissionRefused)
  simulate({ refused: ['WRITE_EXTERNAL_STORAGE'], camera: 'refused' })
  await expect(saveToAlbum('/a.png')).rejects.toBeInstanceOf(PermissionRefused)
  await expect(choosePictures({ sources: ['camera'] })).rejects.toBeInstanceOf(PermissionRefused)
})

it('hands an iPhone only a video that has come, and leaves no copy', async () => {
  onTestFinished(leaveApp)
  const files = new Set<string>()
  const saved: string[] = []
  enterApp('ios', {
    '@capacitor/filesystem': {
      Filesystem: {
        mkdir: async () => {},
        getUri: async ({ path }: { path: string }) => ({ uri: `file:///cache/${path}` }),
        deleteFile: async ({ path }: { path: string }) => files.delete(path),
      },
    },
    '@capacitor/file-transfer': {
      FileTransfer: {
        addListener: async () => ({ remove() {} }),
        async downloadFile({ url, path }: { url: string; path: string }) {
          if (url.includes('gone')) throw refusal('OS-PLUG-FLTR-0010')
          files.add(path)
        },
      },
    },
    '@capacitor-community/media': {
      Media: { saveVideo: async ({ path }: { path: string }) => files.has(path) && saved.push(path) },
    },
  })
  const album = await import('./album')
  await album.saveToAlbum('https://files.example/get?id=1', { video: true })
  await expect(album.saveToAlbum('https://files.example/gone.mov', { video: true })).rejects.toThrow(
    '下载失败',
  )
  expect([saved, [...files]]).toEqual([['file:///cache/downloads/video.mp4'], []])
})
