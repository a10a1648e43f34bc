import { expect, it, onTestFinished, vi } from 'vitest'
import { enterApp, leaveApp } from '@/testing/phone'

it('offers its user the photo during which Android ended the app, until they have said where it belongs', async () => {
  onTestFinished(leaveApp)
  const data = {
    format: 'jpeg',
    path: 'file:///cache/1.jpeg',
    webPath: 'https://localhost/_capacitor_file_/cache/1.jpeg',
  }
  const restored = { pluginId: 'Camera', methodName: 'getPhoto', success: true, data }
  const getPhoto = vi.fn(async () => ({ ...data, path: 'file:///cache/2.jpeg' }))
  vi.spyOn(globalThis, 'fetch').mockImplementation(async () => new Response('photo'))
  enterApp('android', {
    '@capacitor/app': {
      App: { addListener: async (_: string, tell: (event: object) => void) => tell(restored) },
    },
    '@capacitor/camera': { Camera: { getPhoto } },
  })
  const { storage } = await import('./storage')
  const signIn = (userId: number) => storage.set('userData', { userId, orgId: 1 })
  void signIn(1)
  const { choosePictures } = await import('./camera')
  const { shownChoice } = await import('@/runtime/feedback')
  const take = () => choosePictures({ sources: ['camera'] })

  void signIn(2)
  expect((await take()).files[0].name).toBe('2.jpeg')
  getPhoto.mockClear()
  void signIn(1)
  const first = take()
  await expect.poll(() => shownChoice.value?.options).toEqual(['使用上次拍的照片', '拍照'])
  shownChoice.value!.answer(0)
  expect(await first).toMatchObject({ source: 'camera', files: [{ name: '1.jpeg', type: 'image/jpeg' }] })
  expect(getPhoto).not.toHaveBeenCalled()
  expect((await take()).files[0].name).toBe('2.jpeg')
})

it('offers one after the other, and an older photo only where pictures from the album count', async () => {
  onTestFinished(leaveApp)
  vi.spyOn(globalThis, 'fetch').mockImplementation(async () => new Response('photo'))
  /** A photo for which Android has ended the app while the camera was open. */
  async function start(name: string) {
    const data = { format: 'jpeg', path: `${name}.jpeg`, webPath: `/cache/${name}.jpeg` }
    const restored = { pluginId: 'Camera', methodName: 'getPhoto', success: true, data }
    enterApp('android', {
      '@capacitor/app': {
        App: { addListener: async (_: string, tell: (event: object) => void) => tell(restored) },
      },
      '@capacitor/camera': { Camera: { getPhoto: async () => ({ ...data, path: 'new.jpeg' }) } },
    })
    await (await import('./storage')).loadStorage()
    return import('./camera')
  }

  await start('1')
  vi.setSystemTime(Date.now() + 70 * 60_000)
  const { choosePictures } = await start('2')
  const { shownChoice } = await import('@/runtime/feedback')
  async function takeLeft(sources?: ['camera']) {
    const chosen = choosePictures({ sources })
    await expect.poll(() => shownChoice.value?.options[0]).toBe('使用上次拍的照片')
    shownChoice.value!.answer(0)
    return chosen
  }
  expect(await takeLeft(['camera'])).toMatchObject({ source: 'camera', files: [{ name: '2.jpeg' }] })
  expect((await choosePictures({ sources: ['camera'] })).files[0].name).toBe('new.jpeg')
  // Another photo is left, too old to count as new.
  expect(await takeLeft()).toMatchObject({ source: 'album', files: [{ name: '1.jpeg' }] })
})

it('deletes the photos of earlier months, which Android would keep for ever', async () => {
  onTestFinished(leaveApp)
  const day = 86_400_000
  const files = [1, 20, 22, 300].map(days => ({ name: `${days}.jpg`, mtime: Date.now() - days * day }))
  const deleteFile = vi.fn(async () => {})
  enterApp('android', {
    '@capacitor/app': { App: { addListener: async () => {} } },
    '@capacitor/filesystem': { Filesystem: { readdir: async () => ({ files }), deleteFile } },
  })
  await import('./camera')
  await expect.poll(() => deleteFile).toHaveBeenCalledTimes(2)
  expect(deleteFile.mock.calls).toMatchObject([[{ path: 'Pictures/22.jpg' }], [{ path: 'Pictures/300.jpg' }]])
})

it('asks in the language of the app where a picture comes from', async () => {
  onTestFinished(() => document.documentElement.removeAttribute('lang'))
  document.documentElement.lang = 'en'
  const { choosePictures } = await import('./camera')
  const { shownChoice } = await import('@/runtime/feedback')
  void choosePictures()
  await expect.poll(() => shownChoice.value?.options).toEqual(['Take photo', 'Choose from album'])
  shownChoice.value!.answer(-1)
})

it('names an iPhone’s video as the servers take it', async () => {
  vi.spyOn(HTMLInputElement.prototype, 'click').mockImplementation(function (this: HTMLInputElement) {
    const video = new File(['film'], 'IMG_0007.MOV', { type: 'video/quicktime' })
    Object.defineProperty(this, 'files', { value: [video] })
    this.dispatchEvent(new Event('change'))
  })
  const { chooseVideo } = await import('./camera')
  const { files } = await chooseVideo({ sources: ['album'] })
  expect(files).toMatchObject([{ name: 'IMG_0007.mp4', type: 'video/mp4', size: 4 }])
})

it('tells who has refused the camera where to allow it, also when he films', async () => {
  onTestFinished(leaveApp)
  const requestPermissions = async () => ({ camera: 'denied' })
  enterApp('android', { '@capacitor/camera': { Camera: { requestPermissions } } })
  const { chooseVideo } = await import('./camera')
  await expect(chooseVideo({ sources: ['camera'] })).rejects.toThrow('请到系统设置中开启')
})
