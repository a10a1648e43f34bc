/*
 * Tests the acceptance and boot-order pages as a user meets them, mounted against a test server
 * whose records the tests read and change directly. Before each test someone from headquarters
 * signs in for the organisation abroad; tests of the factory's half sign in again without it. A
 * colleague's work is played by calling the API while a form is open, so that the form holds
 * outdated data. Ids such as 8102 stand for records of the test data, and the expectations rest on
 * the state these have there.
 */
import { flushPromises } from '@vue/test-utils'
import { beforeEach, expect, test, vi } from 'vitest'
import { h } from 'vue'
import { acceptanceStatus, deskHandovers, stationHandovers } from '@/api/handovers'
import DateSheet from '@/kit/sheets/DateSheet.vue'
import { setLanguage, t } from '@/locale'
import { shownModals } from '@/runtime/feedback'
import { pressBack } from '@/runtime/stack'
import { chooseInBrowser, photo } from '@/testing/files'
import { endApp, mountPage, switchApps, type Page } from '@/testing/page'
import { at, cast, orgs } from '@server/core/cast'
import { demoPhoto } from '@server/core/files'
import { acceptances } from '@server/handovers/acceptance'
import { bootOrders } from '@server/handovers/bootOrders'
import {
  allAnswered,
  breakDown,
  decideApproval,
  intercept,
  leaveNull,
  loseAnswer,
  refused,
  signInAs,
} from '@server/testing'
import AcceptanceForm from './AcceptanceForm.vue'
import AcceptanceView from './AcceptanceView.vue'
import BootOrderDetail from './BootOrderDetail.vue'
import BootOrderForm from './BootOrderForm.vue'
import BootOrderList from './BootOrderList.vue'

// Vitest takes a function returned by `beforeEach` for a clean-up. `void` makes the callback
// resolve to undefined, whatever `signInAs` returns.
beforeEach(async () => void (await signInAs(at(cast.headquarters, orgs.abroad))))

const front = demoPhoto('车头')
const mountForm = (id: string) => mountPage({ render: () => h(AcceptanceForm, { half: 'receive', id }) })

test.each([
  ['an open order', '8104', true],
  ['a completed order', '8107', false],
])('the form of %s takes answers, and asks before leaving: %s', async (_, id, isOpen) => {
  const form = await mountForm(id)
  expect(form.text()).toContain('驾驶室内无工业垃圾')
  pressBack()
  await flushPromises()
  // One flag covers both expectations: an open order shows radios and asks before leaving, while a
  // completed one, 8107, must give [false, false].
  expect([form.find('[role=radio]').exists(), shownModals.length > 0]).toEqual([isOpen, isOpen])
})

test('whoever looks at an acceptance again sees its end, on the tab that he has chosen', async () => {
  const view = await mountPage({ render: () => h(AcceptanceView, { area: 'serviceStation', id: '8104' }) })
  // A function rather than a constant, so that each use looks up the tab as it is rendered at that
  // moment.
  const factory = () => view.tab(t('acceptanceOrder.navArrayFactoryAcceptance'))
  // The factory tab must not be the one selected at first, or the last expectation would hold
  // without the click having been remembered.
  expect(factory().attributes('aria-selected')).toBe('false')
  await factory().trigger('click')
  await switchApps(() => stationHandovers.cancelAcceptance({ id: 8104, reason: '客户退车' }))
  await view.shows('客户退车')
  expect(factory().attributes('aria-selected')).toBe('true')
})

test('whoever leaves a receipt whose photo got lost is asked once', async () => {
  // Only URLs that contain 'upload' meet a network error; for the others the callback returns
  // undefined.
  intercept(url => (url.includes('upload') ? Response.error() : undefined))
  const form = await mountForm('8102')
  await form.get('[aria-label=添加照片]').trigger('click')
  await form.tap('从相册选择')
  await chooseInBrowser(photo())
  await expect.poll(() => form.find('[aria-label=重新上传]').exists()).toBe(true)
  pressBack()
  await flushPromises()
  await form.tap('确定')
  // An empty list after a single confirmation shows that no second question followed, neither for
  // the lost photo nor for the unsaved form.
  expect(shownModals).toEqual([])
})

test('a truck whose saved checklist comes back empty can only be submitted once it is checked anew', async () => {
  await signInAs(cast.headquarters)
  // Only the items come back as null. The one image expected below shows that the saved photos are
  // kept all the same.
  leaveNull('leaveItemDTOList')
  const form = await mountPage({ render: () => h(AcceptanceForm, { half: 'leave', id: '8103' }) })
  expect(form.findAll('img')).toHaveLength(1)
  await form.tap('提交')
  await form.shows('有未完成项,请完成后再提交')
})

test('a saved order whose photos come back empty still asks for the photo that it needs', async () => {
  await signInAs(cast.headquarters)
  leaveNull('leaveAttachResponseList')
  const form = await mountPage({ render: () => h(AcceptanceForm, { half: 'leave', id: '8103' }) })
  expect(form.findAll('img')).toHaveLength(0)
  // The image is gone, but the button to add one shows that the form still offers the album.
  expect(form.find('[aria-label=添加照片]').exists()).toBe(true)
})

test('nothing can be filled in or saved without the dictionaries', async () => {
  breakDown(/getAcceptanceDict/)
  const form = await mountForm('8102')
  expect(form.text()).toContain('网络超时')
  expect(form.text()).not.toMatch(/合格|保存/)
})

test('two people inspect one truck, and neither loses what the other has found', async () => {
  const form = await mountForm('8102')
  // This save happens after the form was mounted, so the form knows nothing of item 11 or of the
  // front photo.
  await stationHandovers.saveAcceptanceData({
    id: 8102,
    busiType: 20,
    itemList: [{ itemCode: '11', beQualified: 1 }],
    picList: [{ attachCode: 'front', attachUrlList: [front] }],
  })
  // Each item has two radios, the good answer first. The second from the end therefore accepts the
  // last item, 31, while at(-1) would report a fault in it.
  await form.findAll('[role=radio]').at(-2)!.trigger('click')
  await form.tap('保存')
  const { items, photos } = acceptances.get(8102)!.receive!
  // A form that stored its own copy of the whole list would leave only 31 here and wipe the
  // colleague's 11.
  expect(items.filter(one => one.beQualified === 1).map(one => one.itemCode)).toEqual(['11', '31'])
  expect(photos[0].attachUrlList).toEqual([front])
})

test('a note that is corrected after a lost answer is stored as it was typed last', async () => {
  const form = await mountForm('8102')
  await form.findAll('[role=radio]').at(-1)!.trigger('click')
  loseAnswer(/saveAcceptance/)
  // The first round loses its answer although the server stores the note. The second must send the
  // corrected text and not repeat the earlier request, so the stored note is compared in both
  // rounds.
  for (const note of ['管路渗漏', '制动管路渗漏']) {
    await form.get('textarea').setValue(note)
    await form.tap('保存')
    await allAnswered()
    expect(acceptances.get(8102)!.receive!.items.at(-1)!.exceptionDesc).toBe(note)
  }
})

test('whoever inspects the rest of a truck can submit what others have begun', async () => {
  const id = 8102
  const form = await mountForm(String(id))
  // Items 11, 12 and 21 and the photo come from a colleague after the form was mounted, which
  // leaves only item 31 to this user. The submission can complete the order only if the form takes
  // up those answers.
  await stationHandovers.saveAcceptanceData({
    id,
    busiType: 20,
    itemList: ['11', '12', '21'].map(itemCode => ({ itemCode, beQualified: 1 })),
    picList: [{ attachCode: 'front', attachUrlList: [front] }],
  })
  await form.findAll('[role=radio]').at(-2)!.trigger('click')
  await form.tap('提交')
  await expect.poll(() => acceptances.get(id)!.status).toBe(acceptanceStatus.complete)
})

test('on an English phone the states of first starts are English, and dates are plain numbers', async () => {
  await setLanguage('en')
  const page = await mountPage({
    render: () => [h(BootOrderList, { area: 'serviceStation' }), h(DateSheet, { show: true, mode: 'day' })],
  })
  await expect
    .poll(() => page.texts('[role=tab]'))
    .toEqual(['All', 'To start up', 'In approval', 'Rejected', 'Completed'])
  // The picker's whole text must be digits, so a Chinese suffix for the day would fail here.
  expect(page.get('.van-picker').text()).toMatch(/^\d+$/)
})

test('on an English phone a truck is accepted, and then started, without a Chinese word', async () => {
  await setLanguage('en')
  for (const id of ['8102', '8104']) {
    const form = await mountForm(id)
    await form.shows('There is no industrial waste')
    // The values of the order are data and may be Chinese in any language. They are cut out of the
    // page's text before the search for Han characters, while the `aria-label` of each button is
    // added to it.
    const facts = form.texts('.fact-rows dd')
    const names = form.findAll('button').map(one => one.attributes('aria-label') ?? '')
    const said = facts.reduce((text, fact) => text.replace(fact, ''), form.text()) + names.join()
    expect(said).not.toMatch(/\p{Script=Han}/u)
  }
  const start = await mountPage({ render: () => h(BootOrderForm, { area: 'serviceStation', id: '8201' }) })
  await start.findAll('.row')[1].trigger('click')
  await expect.poll(() => start.texts('[role=option]')).toContain('+66 Thailand')
})

test('on an English phone a colleague who was faster is told of in English', async () => {
  await setLanguage('en')
  // Order 8107 is already complete, so this call must fail. The promise is passed on without
  // `await`, because `refused` has to receive the rejection itself.
  const again = stationHandovers.subMitAcceptanceData({ id: 8107, busiType: 20 })
  await refused(again, /cannot be inspected now/)
})

test('who inspects a truck at the factory needs not tell who that is', async () => {
  await signInAs(cast.headquarters)
  const form = await mountPage({ render: () => h(AcceptanceForm, { half: 'leave', id: '8101' }) })
  const { name, phone } = cast.headquarters
  // The first two inputs stay empty; name and phone are filled in from the person who is signed
  // in.
  expect(form.findAll('input').map(one => one.element.value)).toEqual(['', '', name, phone])
})

test('who only reads how a truck has left the factory is not named as its inspector', async () => {
  await signInAs(cast.headquarters)
  // Without a stored inspector, a form open for input would fill in the signed-in user, as the
  // test above shows. A half that is only read must not do so, or it would name the wrong person.
  acceptances.update(8102, { prodInspector: undefined, prodInspectorTel: undefined })
  const form = await mountPage({ render: () => h(AcceptanceForm, { half: 'leave', id: '8102' }) })
  expect(form.text()).toContain('方大伟')
  expect(form.text()).not.toContain(cast.headquarters.phone)
})

test.each(['zh-Hans', 'en'] as const)(
  "a first start begins with the calling code of the truck's country, also in %s",
  async language => {
    await setLanguage(language)
    // With no calling code stored, the page has to derive +66 from the country's name. That name
    // is Chinese in the record even when the phone is set to English.
    bootOrders.update(8201, { countryName: '泰国', nationCode: '' })
    const form = await mountPage({ render: () => h(BootOrderForm, { area: 'serviceStation', id: '8201' }) })
    await form.shows('+66')
  },
)

test("a first start's date that comes with a time goes back as a day", async () => {
  bootOrders.update(8205, { startTime: '2026-12-30 10:00:00' })
  const form = await mountPage({ render: () => h(BootOrderForm, { area: 'serviceStation', id: '8205' }) })
  await form.tap('提交')
  // The time is cut off on the way back: '2026-12-30 10:00:00' is stored as '2026-12-30'. Polling
  // waits for the submission to reach the record.
  await expect.poll(() => bootOrders.get(8205)!.startTime).toBe('2026-12-30')
})

test("photos of a first start that failed to load aren't said to be missing", async () => {
  // The 1 limits the breakdown to one request, so the retry at the end of the test can load the
  // photos.
  breakDown(/getBootOrderAttch/, 1)
  const detail = await mountPage({
    render: () => h(BootOrderDetail, { area: 'serviceStation', id: '8205' }),
  })
  await detail.shows('加载失败')
  expect(detail.text()).toContain(bootOrders.get(8205)!.vin)
  expect(detail.text()).not.toContain('暂无照片')
  await detail.tap('重试')
  await expect.poll(() => detail.find('img').exists()).toBe(true)
})

test('a first start that was begun from the list is there again from the to-dos after a restart', async () => {
  const open = async (organizationId?: string) => {
    const form = await mountPage({
      render: () => h(BootOrderForm, { area: 'serviceStation', id: '8201', organizationId }),
    })
    return vi.waitUntil(() => form.findAll('input')[0])
  }
  // The form is opened with an organisation here and without one after the restart, so what was
  // typed must be found again whether or not `organizationId` is passed.
  await (await open(String(orgs.abroad.id))).setValue('Somchai')
  await endApp()
  expect((await open()).element.value).toBe('Somchai')
})

test('a boot order that a colleague has sent offers nothing more after the refusal', async () => {
  const id = 8205
  const form = await mountPage({ render: () => h(BootOrderForm, { area: 'serviceStation', id: String(id) }) })
  const {
    customName = '',
    customPhone = '',
    nationCode = '',
    startTime = '',
    plate = '',
  } = bootOrders.get(id)!
  // The colleague sends the order with the values it already has. Only its status changes, and the
  // form's own submission is then refused because of that.
  const attachList = await stationHandovers.getBootOrderAttch({ id, busiType: 14 })
  const start = { customName, customPhone, nationCode, startTime, plate, attachList }
  await stationHandovers.submitBootOrder({ id, ...start })
  await form.tap('提交')
  await expect.poll(() => form.get('.action-bar').text()).toBe(t('record.ended'))
  expect(form.text()).toContain('该交机单已提交')
})

test("a report that was rejected once more keeps what a colleague had corrected, beside the user's own", async () => {
  const id = 8205
  const form = await mountPage({ render: () => h(BootOrderForm, { area: 'serviceStation', id: String(id) }) })
  // The user changes only the plate, and the colleague below only the customer's name and phone,
  // so the two sets of changes don't overlap.
  await form.findAll('input').at(-1)!.setValue('KV-7001')
  const { photos: attachList, vin, nationCode = '', startTime = '', plate = '' } = bootOrders.get(id)!
  const corrected = { customName: 'Somchai', customPhone: '0812345678', nationCode, startTime, plate }
  // The report is sent and rejected again while the form stays open. A rejected order awaits a
  // report once more, so the form remains usable and has to merge both sides.
  await switchApps(async () => {
    await stationHandovers.submitBootOrder({ id, ...corrected, attachList })
    decideApproval(vin, 'reject', { comment: '车牌号码有误' })
  })
  await form.shows('车牌号码有误')
  await form.tap('提交')
  await expect.poll(() => bootOrders.get(id)).toMatchObject({ ...corrected, plate: 'KV-7001' })
})

test('a report that was sent without an answer shows as it is stored once the phone has ended the app', async () => {
  const open = () => mountPage({ render: () => h(BootOrderForm, { area: 'serviceStation', id: '8205' }) })
  const plate = (shown: Page) => shown.findAll('input').at(-1)!
  const form = await open()
  const { value: sent } = plate(form).element
  // The server stores the plate in `sent`, but the form doesn't learn of it. KV-7002 is typed
  // afterwards and never sent, so the stored plate must win over it after the restart.
  loseAnswer(/submitBootOrder/i)
  await form.tap('提交')
  await plate(form).setValue('KV-7002')
  await endApp()
  const again = await open()
  await again.shows(t('record.ended'))
  expect(plate(again).element.value).toBe(sent)
})

test('whoever inspects a truck that is cancelled meanwhile reads so, and goes back without a question', async () => {
  await signInAs(cast.headquarters)
  const form = await mountPage({ render: () => h(AcceptanceForm, { half: 'leave', id: '8101' }) })
  await form.get('input').setValue('王师傅')
  await switchApps(() => deskHandovers.cancelAcceptance({ id: 8101, reason: '客户退车' }))
  await form.shows('客户退车')
  expect(form.get('.action-bar').text()).toBe(t('record.ended'))
  expect(form.text(), 'which was never stored').not.toContain('王师傅')
  // False means that nothing held the step back: with the order cancelled, the typed name no
  // longer counts as unsaved input.
  expect(pressBack()).toBe(false)
})

/** The answer of an upload. */
const uploaded = (text: string) => ({ url: `http://localhost${demoPhoto(text)}` })

/**
 * Gives each item the good answer and pushes a photo straight into the array that `PhotoGrid`
 * receives, past the file chooser. This works only as long as that array is the one the form
 * itself submits.
 */
async function filledForm() {
  const form = await mountForm('8102')
  for (const answer of form.findAll('[role=radio]'))
    if (answer.text() === '合格') await answer.trigger('click')
  form.getComponent({ name: 'PhotoGrid' }).props('photos').push(uploaded('整车'))
  return form
}

test('whoever finds a fault in a truck that a colleague has accepted just before reads that it is over, and not what to put right', async () => {
  const half = { id: 8104, busiType: 20 }
  const itemList = ['11', '12', '21', '31'].map(itemCode => ({ itemCode, beQualified: 1 }))
  await stationHandovers.saveAcceptanceData({ ...half, itemList, picList: [] })
  const form = await mountForm('8104')
  await form.findAll('[role=radio]').at(-1)!.trigger('click')
  await form.get('textarea').setValue('管路渗漏')
  // The colleague completes the order after the fault was typed but before it is sent. The refusal
  // must replace the form's own complaint about the fault, and the typed note must be gone too.
  await stationHandovers.subMitAcceptanceData(half)
  await form.tap('提交')
  await form.shows('该验收单当前不能验收')
  await allAnswered()
  expect(form.text()).not.toMatch(/请整改后再提交|管路渗漏/)
})

test('what is stored can be left without a question, also when only its submission has failed', async () => {
  const form = await filledForm()
  // Submitting saves first and submits second. Only the second request fails, so the answers are
  // already stored and leaving loses nothing.
  breakDown(/subMitAcceptance/)
  await form.tap('提交')
  expect(acceptances.get(8102)!.receive).toBeDefined()
  pressBack()
  await flushPromises()
  expect(shownModals).toEqual([])
})

test('a receipt is submitted in the end, though the answers to its save and to its submission get lost', async () => {
  const form = await filledForm()
  // The first tap loses the answer to the save, the second the answer to the submission. By the
  // third the server has already completed the order, and the form must still report success, not
  // a refusal.
  for (const lost of [/saveAcceptance/, /subMitAcceptance/]) {
    loseAnswer(lost)
    await form.tap('提交')
    expect(form.text()).not.toContain('提交成功')
  }
  await form.tap('提交')
  expect(form.text()).toContain('提交成功')
})

test('whoever forgets a part of the inspection is led to it', async () => {
  const form = await mountForm('8102')
  const marked = () => form.find('[data-wrong]')
  async function submit() {
    await form.tap('提交')
    await form.tap('知道了')
    await expect.poll(() => marked().exists()).toBe(true)
    return marked().text()
  }
  // Folds the open part, so that the first submission has to unfold it to show the mark.
  await form.get('[aria-expanded=true]').trigger('click')
  await submit() // unfolds the part again
  const choices = form.findAll('[role=radiogroup]')
  expect(form.find('[aria-expanded=false]').exists()).toBe(false)
  // Each round submits, is led to the first open question and answers it, which clears the mark.
  // Once no question is left, the missing photo comes last, in the order that `submitObstacle`
  // checks.
  for (const choice of choices) {
    expect(await submit()).toContain(choice.attributes('aria-label'))
    await choice.get('[role=radio]').trigger('click')
    expect(marked().exists()).toBe(false)
  }
  expect(await submit()).toContain('整车照片')
})
