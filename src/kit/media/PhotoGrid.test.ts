import 'fake-indexeddb/auto'
import { Directory, Filesystem } from '@capacitor/filesystem'
import { flushPromises } from '@vue/test-utils'
import { beforeEach, expect, it, vi } from 'vitest'
import { defineComponent, h, reactive, ref } from 'vue'
import { photoStores, type PhotoStore, type VisitPhoto } from '@/api/uploads'
import { keptDescriptions } from '@/device/keptFiles'
import { simulate } from '@/device/platform'
import { storage } from '@/device/storage'
import { useSubmit } from '@/kit/form/useSubmit'
import { useUnsaved } from '@/kit/form/useUnsaved'
import { shownLoadings, shownPreview, shownToast } from '@/runtime/feedback'
import { noteLineBack } from '@/runtime/lifecycle'
import { pressBack, stackPages, waitingPages } from '@/runtime/stack'
import { chooseInBrowser, photo } from '@/testing/files'
import { endApp, mountPage, switchApps } from '@/testing/page'
import { cast } from '@server/core/cast'
import { intercept, person, signInAs } from '@server/testing'
import PhotoGrid from './PhotoGrid.vue'
import PhotoTiles from './PhotoTiles.vue'
import { mountGrid } from './testing'

beforeEach(() => storage.set('Token', person(cast.salesperson).session.access_token))

it.each([
  ['a refused file', [new File(['x'], 'a.exe')], '上传照片失败，请稍后重试', []],
  ['a cancelled camera', [], '获取相册失败，请稍后重试', []],
  [
    'several, one refused',
    [photo('a.png'), new File(['x'], 'b.exe'), photo('c.png')],
    '2张成功，1张失败',
    ['a.png', 'c.png'],
  ],
])('says what went wrong, and keeps the rest: %s', async (_, files, message, kept) => {
  const photos = reactive<VisitPhoto[]>([])
  const texts = { nothingChosen: '获取相册失败，请稍后重试' }
  const { add } = await mountGrid(PhotoGrid, { photos, texts, several: true, store: photoStores.salesFiles })
  await add()
  await chooseInBrowser(...files)
  await expect.poll(() => shownToast.value?.message).toBe(message)
  expect(photos.map(({ fileName }) => fileName)).toEqual(kept)
  expect(shownLoadings).toEqual([])
})

it('lets it be read why the session has ended', async () => {
  await signInAs(cast.salesperson)
  const ended = { code: 101022, causeMessage: '您的账号已在其他设备登录' }
  intercept(() => Response.json(ended, { status: 401 }))
  const { page, add } = await mountGrid(PhotoGrid, { photos: [] })
  await add()
  await chooseInBrowser(photo())
  await expect.poll(() => page.find('[aria-label=重新上传]').exists()).toBe(true)
  expect(shownToast.value?.message).toBe(ended.causeMessage)
})

it('says why a document is refused', async () => {
  const { add } = await mountGrid(PhotoGrid, { photos: [], documents: '.pdf' })
  await add()
  await chooseInBrowser(new File(['x'], '报告.wps'))
  await expect.poll(() => shownToast.value?.message).toBe('不支持该文件类型')
})

it('says where to allow the camera, whatever it says to who cancels', async () => {
  simulate({ camera: 'refused' })
  const { add } = await mountGrid(PhotoGrid, { photos: [], texts: { nothingChosen: '上传失败' } })
  await add()
  await expect.poll(() => shownToast.value?.message).toContain('请到系统设置中开启')
})

it.each([
  [undefined, []],
  ['dropRest', ['a.png']],
  ['skip', ['a.png', 'c.png']],
])('takes along what a refused file should: %s', async (ifRefused, kept) => {
  const photos = reactive<VisitPhoto[]>([])
  const store: PhotoStore = async ({ file }) => ({ url: file.name })
  const { add } = await mountGrid(PhotoGrid, { photos, store, several: true, ifRefused })
  await add()
  await chooseInBrowser(photo('a.png'), new File(['x'], 'b.mp4', { type: 'video/mp4' }), photo('c.png'))
  expect([photos.map(({ url }) => url), shownToast.value?.message]).toEqual([kept, '仅支持上传图片文件'])
})

it('says at once that a file is too large, and takes the others', async () => {
  const photos = reactive<VisitPhoto[]>([])
  const store = vi.fn<PhotoStore>(async ({ file }) => ({ url: file.name }))
  const texts = { refused: '仅支持图片' }
  const { add } = await mountGrid(PhotoGrid, { photos, store, several: true, ifRefused: 'skip', texts })
  await add()
  const large = Object.defineProperty(photo('b.png'), 'size', { value: 50 * 1024 * 1024 + 1 })
  await chooseInBrowser(photo('a.png'), large)
  expect([photos.map(({ url }) => url), shownToast.value?.message]).toEqual([['a.png'], '文件不能超过50MB'])
})

/** A store that answers when the test says so, by the file's name. */
function heldStore() {
  const held: Record<string, { pass: () => void; fail: () => void; lose: () => void }> = {}
  const store = vi.fn<PhotoStore>(
    ({ file: { name } }) =>
      new Promise((resolve, reject) => {
        held[name] = {
          pass: () => resolve({ url: name, downUrl: `/shown/${name}` }),
          fail: () => reject({ status: 400 }),
          lose: () => reject({}),
        }
      }),
  )
  const answer = (name: string, how: 'pass' | 'fail' | 'lose') => (held[name][how](), flushPromises())
  return { store, answer }
}

it('keeps only what is stored and shown, whatever is deleted or tried again meanwhile', async () => {
  const { store, answer } = heldStore()
  const photos = reactive<VisitPhoto[]>([])
  const own = { watermark: (source: string) => source, fields: () => ({ time: '09:00' }) }
  const { page, add } = await mountGrid(PhotoGrid, { photos, store, several: true, limit: 3, ...own })
  await add()
  await chooseInBrowser(photo('a'), photo('b'), photo('c'))
  expect(store.mock.calls[0][0]).toMatchObject({ watermark: 'camera', time: '09:00' })
  expect(page.find('[aria-label=添加照片]').exists()).toBe(false)

  await page.get('[aria-label=删除]').trigger('click')
  await answer('a', 'pass')
  await answer('b', 'fail')
  await answer('c', 'pass')
  expect(photos.map(({ url }) => url)).toEqual(['c'])

  await page.get('[aria-label=重新上传]').trigger('click')
  await flushPromises()
  await answer('b', 'pass')
  expect(photos.map(({ url }) => url)).toEqual(['c', 'b'])
  await page.get('[aria-label="照片 2"]').trigger('click')
  expect(shownPreview.value).toMatchObject({ images: ['/shown/c', '/shown/b'], startPosition: 1 })
})

it('waits 8 s for the place of a photo, and goes on without', async () => {
  const store = vi.fn<PhotoStore>(async () => ({ url: 'a' }))
  const locate = () => new Promise<string>(() => {})
  const { add } = await mountGrid(PhotoGrid, { photos: [], store, watermark: true, locate })
  vi.useFakeTimers({ toFake: ['setTimeout', 'clearTimeout'] })
  await add()
  await vi.advanceTimersByTimeAsync(8000)
  vi.useRealTimers()
  await flushPromises()
  await chooseInBrowser(photo())
  expect(store.mock.calls[0][0].watermark).toBe('暂无地址 | 拍照上传')
})

it("shows the phone's own copy of what has just gone up, which would else come down again", async () => {
  const { store, answer } = heldStore()
  const { page, add } = await mountGrid(PhotoGrid, { photos: reactive([]), store })
  await add()
  await chooseInBrowser(photo('a.png'))
  await answer('a.png', 'pass')
  const shown = (one: typeof page) => one.get('[aria-label="照片 1"] img').attributes('src')
  expect(shown(page)).toMatch(/^blob:/)
  const elsewhere = await mountPage({ render: () => h(PhotoTiles, { photos: ['a.png'] }) })
  expect(shown(elsewhere)).toMatch(/^blob:/)
})

it('drops a whole choice for one failure when it is all or nothing', async () => {
  const { store, answer } = heldStore()
  const photos = reactive<VisitPhoto[]>([])
  const texts = { failed: '上传失败，请稍后再试' }
  const { page, add } = await mountGrid(PhotoGrid, {
    photos,
    store,
    several: true,
    ifFailed: 'dropAll',
    texts,
  })
  await add()
  await chooseInBrowser(photo('a'), photo('b'), photo('c'))
  await answer('a', 'pass')
  await answer('b', 'fail')
  expect([photos, page.findAll('img'), store.mock.calls.length]).toEqual([[], [], 2])
  expect(shownToast.value?.message).toBe(texts.failed)
})

it.each(['skip', 'dropRest', 'dropAll'])(
  'a file deleted on its way neither holds up the next nor takes it along: %s',
  async ifFailed => {
    const { store, answer } = heldStore()
    const photos = reactive<VisitPhoto[]>([])
    const { page, add } = await mountGrid(PhotoGrid, { photos, store, several: true, ifFailed })
    await add()
    await chooseInBrowser(photo('a'), photo('b'))
    await page.get('[aria-label=删除]').trigger('click')
    expect(store).toHaveBeenCalledTimes(2)

    await answer('a', 'fail')
    await answer('b', 'pass')
    expect([photos.map(({ url }) => url), shownToast.value]).toEqual([['b'], undefined])
  },
)

it.each(['skip', 'dropRest', 'dropAll'])(
  'sends again what got lost once the line or the user is back, and ahead of a submission, but nothing refused: %s',
  async ifFailed => {
    const { store, answer } = heldStore()
    const photos = reactive<VisitPhoto[]>([])
    let submit!: ReturnType<typeof useSubmit>['submit']
    const Form = defineComponent(() => {
      submit = useSubmit().submit
      return () => h(PhotoGrid, { photos, store, several: true, ifFailed: ifFailed as 'skip' })
    })
    const { add } = await mountGrid(Form, {})
    const send = vi.fn(async () => {})
    await add()
    await chooseInBrowser(photo('refused'))
    await answer('refused', 'fail')
    await add()
    await chooseInBrowser(photo('a'))
    await answer('a', 'lose')

    noteLineBack()
    await flushPromises()
    await answer('a', 'lose')
    await switchApps()
    await answer('a', 'lose')
    const [tooSoon, later] = [submit({ send }), () => submit({ send })]
    await flushPromises()
    await answer('a', 'lose')
    expect([await tooSoon, photos]).toEqual([false, []])

    const sent = later()
    await flushPromises()
    await answer('a', 'pass')
    expect([await sent, photos.map(({ url }) => url)]).toEqual([true, ['a']])
    expect(store.mock.calls.map(([{ file }]) => file.name)).toEqual(['refused', ...Array(5).fill('a')])
  },
)

it('sends again what got lost since the session had ended, once the user is back', async () => {
  const { store, answer } = heldStore()
  const photos = reactive<VisitPhoto[]>([])
  const { add } = await mountGrid(PhotoGrid, { photos, store })
  await add()
  await chooseInBrowser(photo('a'))
  await answer('a', 'lose')
  waitingPages.push(...stackPages.splice(0))
  await flushPromises()
  stackPages.push(...waitingPages.splice(0))
  await flushPromises()
  await answer('a', 'pass')
  expect(photos.map(({ url }) => url)).toEqual(['a'])
})

it.each<[string, PhotoStore]>([
  ['has not been sent', async ({ file }) => ({ url: file.name })],
  ['got lost', () => Promise.reject({})],
])('drops a photo that %s only after a question', async (_, store) => {
  const form = reactive({ photos: [] as VisitPhoto[] })
  const Form = defineComponent(() => {
    useUnsaved('visit/1', () => form)
    return () => h(PhotoGrid, { photos: form.photos, store })
  })
  const { page, add } = await mountGrid(Form, {})
  await add()
  await chooseInBrowser(photo('a'))
  pressBack()
  await page.shows('有未保存的数据')
})

const filesOnPhone = async () =>
  (await Filesystem.readdir({ path: '', directory: Directory.Data })).files.length

it('goes on after a restart with what was on its way, as it was begun, beside what had arrived', async () => {
  const { store, answer } = heldStore()
  let time = '09:00'
  async function open(about: string) {
    const form = reactive({ photos: [] as VisitPhoto[] })
    const Form = defineComponent(() => {
      useUnsaved(about, () => form)
      return () => h(PhotoGrid, { photos: form.photos, store, several: true, fields: () => ({ time }) })
    })
    return { ...(await mountGrid(Form, {})), urls: () => form.photos.map(({ url }) => url) }
  }
  const { add } = await open('visit/1')
  await add()
  await chooseInBrowser(photo('a'), photo('b'), photo('c'))
  await expect.poll(() => filesOnPhone()).toBe(3)
  await endApp(() => answer('a', 'pass'))

  time = '10:00'
  await open('visit/2')
  void storage.set('userData', { userId: 2, orgId: 1 })
  await open('visit/1')
  storage.remove('userData')
  expect(store).toHaveBeenCalledTimes(2)
  const { urls } = await open('visit/1')
  await expect.poll(() => store).toHaveBeenCalledTimes(3)
  await answer('b', 'pass')
  await answer('c', 'pass')
  expect(urls()).toEqual(['a', 'b', 'c'])
  expect(store.mock.lastCall![0]).toMatchObject({ time: '09:00', file: expect.any(File) })
  await expect.poll(() => filesOnPhone()).toBe(0)
})

it('sends no half of a file whose writing the end of the app has cut off', async () => {
  const { store } = heldStore()
  const open = () => mountGrid(PhotoGrid, { photos: [], store, several: true })
  await (await open()).add()
  await chooseInBrowser(photo('a'), photo('b'))
  await expect.poll(() => filesOnPhone()).toBe(2)
  await endApp()
  const [cutOff] = Object.keys(keptDescriptions.get()!)
  await Filesystem.writeFile({ path: cutOff, directory: Directory.Data, data: btoa('half') })
  await open()
  await expect.poll(() => store).toHaveBeenCalledTimes(2)
  expect(store.mock.lastCall![0].file.name).toBe('b')
})

it('brings a photo back into no other entry, though one before it was deleted', async () => {
  const { store, answer } = heldStore()
  const entries = reactive(['a', 'b'].map(key => ({ key, photos: [] as VisitPhoto[] })))
  const open = () => mountPage({ render: () => entries.map(entry => h(PhotoGrid, { ...entry, store })) })
  const page = await open()
  for (const [place, { key }] of entries.entries()) {
    await page.findAll('[aria-label=添加照片]')[place].trigger('click')
    await flushPromises()
    await chooseInBrowser(photo(key))
  }
  await expect.poll(() => filesOnPhone()).toBe(2)
  entries.shift()
  await endApp()
  await open()
  await expect.poll(() => store).toHaveBeenCalledTimes(3)
  entries.push({ key: 'c', photos: [] })
  await answer('b', 'pass')
  expect(entries.map(({ photos }) => photos.map(({ url }) => url))).toEqual([['b'], []])
})

it('gives up what is on its way when its sheet closes, so that it never gets into the next one', async () => {
  const { store, answer } = heldStore()
  const sheet = ref<{ id: number; photos: VisitPhoto[] }>()
  const Sheet = defineComponent(() => {
    useUnsaved(
      () => `sheet/${sheet.value!.id}`,
      () => sheet.value,
    )
    return () => h(PhotoGrid, { photos: sheet.value?.photos, store })
  })
  sheet.value = { id: 1, photos: [] }
  const { add } = await mountGrid(Sheet, {})
  await add()
  await chooseInBrowser(photo('a'))
  sheet.value = undefined
  await flushPromises()
  sheet.value = { id: 2, photos: [] }
  await answer('a', 'pass')
  expect(sheet.value.photos).toEqual([])
})
