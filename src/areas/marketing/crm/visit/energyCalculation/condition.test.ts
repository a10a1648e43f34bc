/*
 * Mounts the condition page, and once its `RoadSpectrum`, and checks how they cope with answers
 * that are late, lost or refused, and with drafts that outlive the page. A test hands over a
 * stored condition through `historyData` before it mounts the page; without one, the page starts
 * with a new condition. Failures are set up before the step that sends the request, and data that
 * a test needs itself is fetched before that.
 */
import { flushPromises } from '@vue/test-utils'
import { beforeEach, expect, it, onTestFinished, vi } from 'vitest'
import { queryCondition, updateCondition } from '@/api/marketing/energyCalculation'
import { shownLoadings, shownToast } from '@/runtime/feedback'
import { chooseInBrowser } from '@/testing/files'
import { endApp, mountPage } from '@/testing/page'
import { cast } from '@server/core/cast'
import { breakDown, holdUp, intercept, signInAs } from '@server/testing'
import { historyData } from './common'
import Condition from './condition.vue'
import RoadSpectrum from './condition/roadSpectrum.vue'

beforeEach(() => signInAs(cast.salesperson))

it('shows no track that comes late for the condition that was chosen before', async () => {
  const [long, short] = await queryCondition()
  const held: (() => void)[] = []
  // Only the request for the long track is held until the test releases it.
  intercept(async url => {
    if (!decodeURIComponent(url).includes(long.outGpx!)) return
    await new Promise<void>(release => held.push(release))
    return Response.json({ totalDistance: 999, return_time: 9, point: [] })
  })
  historyData.set({ condition: long })
  const page = await mountPage(Condition)
  const name = page.get('.combo-box input')
  // The options exist only once the names have loaded. `get` throws until then, and `waitFor`
  // tries all the steps again.
  await vi.waitFor(async () => {
    await name.setValue('北岭')
    await name.trigger('focus')
    await page.get('.combo-box [role=option]').trigger('click')
  })
  // Without this check the test would also pass if the long track had never been asked for.
  expect(held).toHaveLength(1)
  held[0]()
  await flushPromises()
  expect(page.get('[aria-label=去程]').text()).toContain(`${short.outMileage} km`)
})

// Clearing the name must not replace the form by a blank one, or the 33 would be lost.
it('keeps the loads of a new condition whose name is cleared', async () => {
  const page = await mountPage(Condition)
  const load = page.get<HTMLInputElement>('input[placeholder="请输入去程货重"]')
  await load.setValue('33')
  await page.get('.combo-box input').setValue('北岭-南港')
  await page.get('.combo-box [aria-label=清除]').trigger('click')
  expect(load.element.value).toBe('33')
})

it('brings what is missing into sight once that was told', async () => {
  const page = await mountPage(Condition)
  const scroll = vi.spyOn(Element.prototype, 'scrollIntoView')
  onTestFinished(() => scroll.mockRestore())
  await page.tap('保存')
  // The dialog comes first. Scrolling waits until it is closed, or it would happen behind the
  // dialog.
  expect(scroll).not.toHaveBeenCalled()
  await page.tap('确定')
  // `contexts` holds the element of each call, so this proves a single scroll, to the first alert.
  await expect.poll(() => scroll.mock.contexts).toEqual([page.get('[role=alert]').element])
})

it('reads a track again whose answer got lost', async () => {
  const [condition] = await queryCondition()
  // The interception stays in place; the flag alone lets the second request through.
  let isDown = true
  intercept(url => {
    if (isDown && url.includes('parseByPython')) throw new TypeError('Failed to fetch')
  })
  historyData.set({ condition })
  const page = await mountPage(Condition)
  await page.shows('重试')
  expect(page.text()).not.toContain('查看地图')
  isDown = false
  await page.tap('重试')
  await page.shows('查看地图')
})

it('lets a segment’s start be emptied, but checks an end that is left', async () => {
  const [condition] = await queryCondition()
  const outMixedDetails = [{ startMileage: 5, endMileage: 10, pavementCondition: 1 }]
  historyData.set({ condition: { ...condition, outPavementCondition: 0, outMixedDetails } })
  const page = await mountPage(Condition)
  const [start, end] = page.findAll('.segment input')
  await start.setValue('')
  await start.trigger('focusout')
  // That a text stays away can't be waited for, so pending work is finished before the check.
  await flushPromises()
  expect(page.text()).not.toContain('请检查混合路况')
  await end.setValue('9999')
  await end.trigger('focusout')
  await page.shows('请检查混合路况')
})

it('has nothing to save of a stored condition with mixed roads', async () => {
  const [known] = await queryCondition()
  const outMixedDetails = [{ startMileage: 0, endMileage: 1, pavementCondition: 1 }]
  // The end is the distance that the first segment leaves: of 300 km, 1 km is taken and 299
  // remain.
  const rest = { startMileage: null, endMileage: known.outMileage! - 1, pavementCondition: 2 }
  await updateCondition({ ...known, outPavementCondition: 0, outMixedDetails: [...outMixedDetails, rest] })
  // The condition is read back, so that the page gets it in its stored form and not as written
  // above.
  historyData.set({ condition: (await queryCondition()).find(one => one.id === known.id)! })
  const page = await mountPage(Condition)
  const save = page.findAll('button').find(one => one.text() === '保存')!
  expect(save.attributes()).toHaveProperty('disabled')
})

it('asks again for countries that failed when their field is entered', async () => {
  const [{ country }] = await queryCondition()
  const recover = breakDown(/restcountries/)
  const page = await mountPage(Condition)
  // The first request has failed by now, and only entering the field can bring the countries.
  recover()
  const box = page.findAll('.combo-box')[1]
  await vi.waitFor(async () => {
    await box.get('input').trigger('focus')
    // `focus` doesn't bubble but `focusin` does, so listeners on the input and on the elements
    // around it are both reached.
    await box.get('input').trigger('focusin')
    expect(box.text()).toContain(country)
  })
})

it('says that a route file is too large before it is read', async () => {
  const page = await mountPage(Condition)
  // The file is empty and only claims to have 51 MB, one more than the limit, so the test needs no
  // memory for it.
  const file = Object.defineProperty(new File([], 'way.gpx'), 'size', { value: 51 * 1024 * 1024 })
  // Stands in for the file chooser: the click puts the file into the input and reports the change
  // at once. It has to be a `function`, as `this` is the clicked input.
  const click = vi.spyOn(HTMLInputElement.prototype, 'click').mockImplementationOnce(function (
    this: HTMLInputElement,
  ) {
    Object.defineProperty(this, 'files', { value: [file] })
    this.dispatchEvent(new Event('change'))
  })
  onTestFinished(() => click.mockRestore())
  await page.get('[aria-label=去程] [role=button]').trigger('click')
  await page.shows('文件不能超过50MB')
})

it('draws no charts of a track that failed to load', async () => {
  const [{ outGpx }] = await queryCondition()
  // Comes after the query above, which still needs its answer.
  const recover = breakDown()
  const page = await mountPage(RoadSpectrum, { type: 'go', filePath: outGpx! })
  expect(page.findAll('.chart')).toHaveLength(0)
  recover()
  await page.tap('重试')
  await expect.poll(() => page.findAll('.chart')).toHaveLength(2)
})

it('keeps its tracks in sight after a save, though they can’t be read again now', async () => {
  const [condition] = await queryCondition()
  historyData.set({ condition })
  const page = await mountPage(Condition)
  await page.shows('查看地图')
  // Set up only after the tracks are in sight, so just a later reading can fail.
  intercept(url => {
    if (url.includes('parseByPython')) throw new TypeError('Failed to fetch')
  })
  await page.get('input[placeholder="请输入去程货重"]').setValue('35')
  await page.tap('保存')
  await page.tap('确定')
  await page.shows('修改成功')
  expect((await queryCondition())[0].outTotalWeight).toBe(35)
  expect(page.text()).toContain('查看地图')
})

// Four openings: the unsaved 33 comes back though nothing is handed over; after the save a page
// opened with nothing is blank; and a condition handed over with 30 shows 30, not the former
// draft.
it('has its loads again after the phone has ended the app, until they are saved', async () => {
  const load = 'input[placeholder="请输入去程货重"]'
  async function open(isSaved: boolean) {
    const [condition] = await queryCondition()
    await mountPage(() => null) // closes the former page, with what it was handed
    if (isSaved) historyData.set({ condition })
    const page = await mountPage(Condition)
    await flushPromises()
    return { page, box: page.get<HTMLInputElement>(load) }
  }
  await (await open(true)).box.setValue('33')
  await endApp()
  const { page, box } = await open(false)
  expect(box.element.value).toBe('33')
  await page.tap('保存')
  await page.tap('确定')
  await expect.poll(async () => (await queryCondition())[0].outTotalWeight).toBe(33)
  await endApp()
  expect((await open(false)).box.element.value).toBe('')
  await updateCondition({ ...(await queryCondition())[0], outTotalWeight: 30 })
  expect((await open(true)).box.element.value).toBe('30')
})

it('keeps the spaces in the places of a condition whose remark alone is changed', async () => {
  const [condition] = await queryCondition()
  // Split at the hyphens, this gives the customer, start, destination and remark. The spaces
  // belong to the places and must survive.
  historyData.set({ condition: { ...condition, name: 'Mekong-Laem Chabang-Si Racha-dry' } })
  const page = await mountPage(Condition)
  await page.tap('修改工况名称')
  const field = (name: string) => page.get<HTMLInputElement>(`[placeholder=请输入${name}]`)
  expect(field('出发地').element.value).toBe('Laem Chabang')
  // The remark loses its space and its hyphen and becomes "wet". A hyphen left in it would split
  // the name into a fifth part.
  await field('备注').setValue('w e-t')
  expect(field('新名称').element.value).toBe('Mekong-Laem Chabang-Si Racha-wet')
})

it('can be saved while the lists of names load after a new name', async () => {
  const [condition] = await queryCondition()
  historyData.set({ condition })
  const page = await mountPage(Condition)
  await page.tap('修改工况名称')
  await page.get('[placeholder=请输入备注]').setValue('冬季')
  // Holds up the lists that are asked for again after the renaming. The second save must get to
  // its question without them.
  holdUp(/condition(\/queryByName.*)?$/)
  await page.tap('保存')
  await page.shows('修改成功')
  await page.get('input[placeholder="请输入去程货重"]').setValue('35')
  await page.tap('保存')
  await page.shows('确定保存对该工况的修改吗？')
})

it('says why the session has ended, also while a track is being uploaded', async () => {
  const page = await mountPage(Condition)
  const ended = { code: 101022, causeMessage: '您的账号已在其他设备登录' }
  // From here on every request is refused, the upload included.
  intercept(() => Response.json(ended, { status: 401 }))
  await page.get('[aria-label=去程] [role=button]').trigger('click')
  await flushPromises()
  await chooseInBrowser(new File(['x'], 'way.gpx'))
  // Once no loading is shown any more, the toast must give the server's own reason and not a
  // general failure of the upload.
  await expect.poll(() => shownLoadings).toEqual([])
  expect(shownToast.value?.message).toBe(ended.causeMessage)
})
