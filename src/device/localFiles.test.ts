import { afterEach, describe, expect, it, onTestFinished, vi } from 'vitest'
import { enterApp, leaveApp, phoneFiles, refusal } from '@/testing/phone'
import { saveToAlbum } from './album'
import { choosePictures } from './camera'
import { cleanName, downloadFile, nameIn } from './localFiles'
import { PermissionRefused } from './permissions'
import { simulate } from './platform'

it.each([
  ['https://files.example/a/%E5%90%88%E5%90%8C.pdf?x=1/2#top', '合同.pdf'],
  ['https://files.example/100%.pdf', '100%.pdf'],
  ['https://files.example/..%2F..%2Fsecret', '.._.._secret'],
  ['https://files.example/%2E%2E', 'download'],
  ['https://files.example/', 'download'],
  [`https://files.example/${'验'.repeat(90)}.pdf`, `${'验'.repeat(83)}.pdf`],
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

it('an iPhone reads a recording after an update has moved its folder, although sound comes without a status', async () => {
  const { plugins } = phoneFiles('ios')
  enterApp('ios', plugins)
  onTestFinished(leaveApp)
  const { readFile, writeFile } = await import('./localFiles')
  const kept = JSON.parse(JSON.stringify(await writeFile('voice.m4a', 'talk')))
  plugins['@capacitor/filesystem'].Filesystem.getUri = async ({ path }) => ({ uri: `file:///moved/${path}` })
  const answer = Object.defineProperties(new Response('talk'), { status: { value: 0 }, ok: { value: false } })
  const fetch = vi.spyOn(globalThis, 'fetch').mockResolvedValue(answer)
  expect(await (await readFile(kept)).text()).toBe('talk')
  expect(fetch).toHaveBeenCalledWith('file:///moved/downloads/voice.m4a')
})

it('a download makes way for a file of another app with its name', async () => {
  const { files, plugins } = phoneFiles('android')
  const { Filesystem } = plugins['@capacitor/filesystem']
  const { rename } = Filesystem
  Filesystem.rename = async places => {
    if (places.to === 'Download/合同.pdf') throw refusal('', 'EPERM')
    return rename(places)
  }
  enterApp('android', plugins)
  onTestFinished(leaveApp)
  const { downloadFile: download } = await import('./localFiles')
  const address = 'https://files.example/1'
  expect(await download(address, { name: '合同.pdf', folder: 'downloads' })).toMatchObject({
    name: '合同 (1).pdf',
  })
  expect([...files]).toEqual([['/sdcard/Download/合同 (1).pdf', address]])
})

describe.each(['android', 'ios'] as const)('on %s', platform => {
  afterEach(leaveApp)

  it('a download has its name once it is whole, and takes the place of a former one', async () => {
    const { files, plugins } = phoneFiles(platform)
    enterApp(platform, plugins)
    const { downloadFile, deleteFile } = await import('./localFiles')
    files.set('/cache/downloads/合同 1.pdf', 'old')
    const address = 'https://files.example/a/%E5%90%88%E5%90%8C%201.pdf'
    await expect(downloadFile('https://files.example/gone', { name: '合同 1.pdf' })).rejects.toThrow(
      '下载失败',
    )
    expect([...files]).toEqual([['/cache/downloads/合同 1.pdf', 'old']])
    const file = await downloadFile(decodeURI(address))
    expect([...files]).toEqual([['/cache/downloads/合同 1.pdf', address]])
    expect(await deleteFile(file)).toBe(true)
    expect(files.size).toBe(0)
  })

  it('a large file is written piece by piece', async () => {
    const { files, plugins } = phoneFiles(platform)
    enterApp(platform, plugins)
    const { writeFile } = await import('./localFiles')
    const text = '0123456789'.repeat(400_000)
    expect(await writeFile('大.txt', text, 'temporary')).toMatchObject({ name: '大.txt' })
    expect(files.get('/cache/downloads/大.txt') === text).toBe(true)
    await writeFile('大.txt', '', 'temporary')
    expect(files.get('/cache/downloads/大.txt')).toBe('')
  })

  it('a file that no longer fits on the phone leaves its room free', async () => {
    const { files, plugins } = phoneFiles(platform)
    plugins['@capacitor/filesystem'].Filesystem.appendFile = () =>
      Promise.reject(refusal('', 'No space left'))
    enterApp(platform, plugins)
    const { writeFile } = await import('./localFiles')
    await expect(writeFile('大.txt', '0123456789'.repeat(400_000))).rejects.toThrow('No space left')
    expect(files.size).toBe(0)
  })

  it('the album gets only what has come, and no copy stays', async () => {
    const { files, plugins } = phoneFiles(platform)
    const saved: string[] = []
    const save = async ({ path }: { path: string }) => void saved.push(files.get(path.slice(7))!, path)
    enterApp(platform, {
      ...plugins,
      '@capacitor-community/media': {
        Media: {
          getAlbumsPath: async () => ({ path: '/media' }),
          createAlbum: () => Promise.reject(refusal('filesystemError')),
          savePhoto: save,
          saveVideo: save,
        },
      },
    })
    const { saveToAlbum } = await import('./album')
    const [video, picture] = ['https://files.example/get?id=1', 'https://files.example/a.png?x=1.5']
    await saveToAlbum(video, { video: true })
    await saveToAlbum(picture)
    await expect(saveToAlbum('https://files.example/gone.mov', { video: true })).rejects.toThrow('下载失败')
    expect(saved).toEqual([
      video,
      'file:///cache/downloads/video.mp4',
      picture,
      'file:///cache/downloads/a.png',
    ])
    expect(files.size).toBe(0)
  })
})
