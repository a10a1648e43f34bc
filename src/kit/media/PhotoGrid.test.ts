import { flushPromises } from '@vue/test-utils'
import { beforeEach, expect, it, vi } from 'vitest'
import { h, reactive, ref } from 'vue'
import type { VisitPhoto } from '@/api/uploads'
import { storage } from '@/device/storage'
import { shownLoadings, shownPreview, shownToast } from '@/runtime/feedback'
import { chooseInBrowser } from '@/testing/files'
import { mountPage } from '@/testing/page'
import { cast } from '@server/core/cast'
import { backend, person } from '@server/testing'
import PhotoGrid from './PhotoGrid.vue'
import ClientPhotos from '@/features/customerBook/clientPhotos.vue'
import UploadPhotos from '@/kit/presets/rows/uploadPhotos.vue'

// The smallest picture there is.
const pixel = Buffer.from(
  'iVBORw0KGgoAAAANSUhEUgAAAAEAAAABCAYAAAAfFcSJAAAADUlEQVR4nGNgYGBgAAAABQABpfZFQAAAAABJRU5ErkJggg==',
  'base64',
)
const photo = (name = 'photo.png') => new File([pixel], name, { type: 'image/png' })

const addButton = '[aria-label=添加照片]'

beforeEach(() => storage.set('Token', person(cast.salesperson).session.access_token))

async function mountGrid(component: object, props: object) {
  const grid = ref<InstanceType<typeof UploadPhotos>>()
  const page = await mountPage({ render: () => h(component, { ...props, ref: grid }) })
  const add = async () => {
    await page.get(addButton).trigger('click')
    await flushPromises()
  }
  return { page, add, grid: grid.value! }
}

it('stores a photo with its place on it, in the record at once', async () => {
  const record = reactive({ photos: [] as VisitPhoto[] })
  const { page, add, grid } = await mountGrid(UploadPhotos, {
    visitPhotos: record.photos,
    currentAddress: '临港区 <88> 号',
  })
  expect(grid.check()).toBe(false)
  expect(shownToast.value?.message).toBe('请拍现场照片')

  await add()
  await chooseInBrowser(photo())
  await expect.poll(() => record.photos).toHaveLength(1)
  expect(grid.check()).toBe(true)
  const stamped = await backend.request(record.photos[0].url.replace(/.*ApiPrefix/, ''))
  expect(await stamped.text()).toMatch(/临港区 &lt;88&gt; 号[^]*拍照上传/)

  await page.get('[aria-label=删除]').trigger('click')
  expect(record.photos).toEqual([])
})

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
  const { add } = await mountGrid(PhotoGrid, { photos, texts, atOnce: 9, keepNames: true })
  await add()
  await chooseInBrowser(...files)
  await expect.poll(() => shownToast.value?.message).toBe(message)
  expect(photos.map(({ fileName }) => fileName)).toEqual(kept)
  expect(shownLoadings).toEqual([])
})

const stored = (...names: string[]) => names.map(fileName => ({ url: `/${fileName}`, fileName }))

it('takes no more than the limit, and leaves the list alone when nobody may edit', async () => {
  const visitPhotos = stored('1', '2', '3', '4')
  const full = await mountGrid(UploadPhotos, { visitPhotos })
  await full.add()
  expect(shownToast.value?.message).toBe('最多上传三张图片')
  expect(document.querySelector('input[type=file]')).toBeNull()

  const { page } = await mountGrid(UploadPhotos, { visitPhotos, canEdit: false })
  expect(page.findAll('button').map(one => one.attributes('aria-label'))).toEqual([
    '照片 1',
    '照片 2',
    '照片 3',
    '照片 4',
  ])
  await page.get('[aria-label="照片 2"]').trigger('click')
  expect(shownPreview.value).toMatchObject({ images: ['/1', '/2', '/3', '/4'], startPosition: 1 })
})

it("leaves the deletion of a customer's photo to the host", async () => {
  const onUpdatePhotosList = vi.fn()
  const { page } = await mountGrid(ClientPhotos, {
    photoList: stored('1', '2', '3'),
    listIndex: 1,
    onUpdatePhotosList,
  })
  await page.findAll('[aria-label=删除]')[1].trigger('click')
  expect(onUpdatePhotosList).toHaveBeenCalledWith({ fileList: stored('1', '3'), listIndex: 1 })
  expect(page.findAll('img')).toHaveLength(3)
})
