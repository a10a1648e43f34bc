/*
 * Tests the insurance and licence forms where something changes while the user is at work: a
 * picture is still being read or sent, a truck is registered on another phone, or an approval
 * comes in. Each test signs in as a salesperson and mounts a page, or a small host for the
 * recognition. The change then goes straight to the server or the sheet, past the form, which has
 * to take it in without losing what was typed. Two helpers are shared: one lets an upload fail
 * once, the other registers a truck from elsewhere.
 */
import { flushPromises } from '@vue/test-utils'
import { expect, onTestFinished, test, vi } from 'vitest'
import { defineComponent, reactive } from 'vue'
import {
  operateLicenses,
  queryBdLeftVin,
  queryBdsBookingDetail,
  queryLeftVin,
  registrationTypeMap,
  saveInsuranceRegister,
  saveOrSubmitBeiDouDataApproval,
} from '@/api/marketing/insurance'
import { shownChoice, shownToast } from '@/runtime/feedback'
import { chooseInBrowser, photo } from '@/testing/files'
import { cast } from '@server/core/cast'
import { dmsDictionaries } from '@server/core/dictionaries'
import { demoPhoto, saveMadeFile } from '@server/core/files'
import { demoContractIds } from '@server/marketing/contracts/demo'
import { ordersOf } from '@server/marketing/contracts/orders'
import { decideApproval, http, signInAs } from '@server/testing'
import { lookElsewhere, mountPage, switchApps } from '@/testing/page'
import GroupFields from './GroupFields.vue'
import { policyOf } from './groups'
import { blankCard, type Sheet } from './truckCards'
import Upload from './upload.vue'
import UploadNew2 from './uploadNew2.vue'
import { useRecognition } from './useRecognition'

// Each row has a change made during the reading and the numbers expected on the cards after it. In
// the first row the second card moves to the front, so the result is "A" and then blank; filling
// by the old position would give blank and then "A".
test.each<[string, (sheet: Sheet) => unknown, string[]]>([
  ['the card before it is deleted', sheet => sheet.forms.shift(), ['A', '']],
  ['its own card is deleted', sheet => sheet.forms.splice(1, 1), ['', '']],
  ['the way is changed', sheet => (sheet.forms = [blankCard(1), blankCard(1)]), ['', '']],
  ['its truck goes without a licence', sheet => (sheet.forms[1].operateLicense = 2), ['', '', '']],
])('a recognition fills no other card when meanwhile %s', async (_, change, vins) => {
  await signInAs(cast.salesperson)
  const forms = [blankCard(1), blankCard(1), blankCard(1)]
  // The file's name holds the "A" that the first row expects on the card.
  forms[1].bdsAttachments = [{ url: saveMadeFile('道路运输证_A_浙A1_2026-03-02.png', '') }]
  const sheet = reactive<Sheet>({ registerType: 'part', notHandleReason: '', forms })
  let recognition!: ReturnType<typeof useRecognition>
  await mountPage(
    defineComponent(() => {
      recognition = useRecognition(sheet, () => ['A'])
      return () => null
    }),
  )
  // Not awaited yet, because the change has to reach the sheet while the reading is under way.
  const reading = recognition.recognise(sheet.forms[1], 'bdsAttachments')
  change(sheet)
  await reading
  expect(sheet.forms.map(card => card.truckVin)).toEqual(vins)
})

test('of the trucks named in the address only the open ones are ticked', async () => {
  await signInAs(cast.salesperson)
  const id = demoContractIds.atGate
  const vins = ordersOf({ id }).map(order => order.vin)
  // The insurance of the first truck waits for its approval.
  const page = await mountPage(Upload, { id: String(id), formType: 'bx', vinList: `${vins[0]},${vins[5]}` })
  await expect.poll(() => page.texts('[aria-checked=true]')).toEqual([vins[5]])
})

test('a truck that was insured on another phone leaves the form, and what was typed stays', async () => {
  await signInAs(cast.salesperson)
  const id = String(demoContractIds.onTheRoad)
  const [first, ...others] = (await queryLeftVin({ id })).data
  const [insuranceName] = dmsDictionaries.get('insuranceCompany')!.map(one => one.dicValue)
  const attachments = [{ url: demoPhoto('保单') }]
  const region = [
    { code: '330000', name: '浙江省' },
    { code: '330100', name: '杭州市' },
  ]
  const page = await mountPage(Upload, { id, formType: 'bx' })
  const ticked = () => page.texts('[aria-checked=true]')
  await expect.poll(ticked).toHaveLength(1 + others.length)
  const { group } = page.getComponent(GroupFields).props()
  // Fills the group through the props of its component, which saves working each picker by hand.
  Object.assign(group, {
    insuranceName,
    insuranceStartDate: '2026-12',
    insuranceAddress: region,
    attachments,
  })

  // Goes past the page, as another phone would, and insures only the first truck. The form still
  // has it ticked, so the submission that follows is out of date.
  await saveInsuranceRegister([policyOf({ ...group, truckVins: [first.truckVin] }, id, [first])])
  await page.tap('提交审批')
  await page.tap('我知道了')
  await expect.poll(ticked).toEqual(others.map(one => one.truckVin))
  expect(page.text()).toContain(insuranceName)
  // Nothing is typed again: what was entered before must be enough for the trucks that are left.
  await page.tap('提交审批')
  await page.shows('提交审批成功')
})

test('the plate that is missing is marked, and one that is given to two trucks is refused', async () => {
  await signInAs(cast.salesperson)
  const id = String(demoContractIds.onTheRoad)
  const page = await mountPage(Upload, { id, formType: 'bd' })
  await expect.poll(() => page.findAll('[aria-checked=true]').length).toBeGreaterThan(0)
  const { group } = page.getComponent(GroupFields).props()
  const papers = [{ url: demoPhoto('证件') }]
  Object.assign(group, { driverAttachments: papers, bdsStartDate: '2026-12', bdsAttachments: papers })
  const last = group.truckVins.at(-1)!
  // Only the last truck goes without a plate, so the mark can be traced to one field.
  for (const vin of group.truckVins) group.plates[vin] = vin === last ? '' : `浙A${vin.slice(-5)}D`
  await page.tap('提交审批')
  await expect.poll(() => page.find('[data-wrong] .label').text()).toContain(last)
  // Now the first and the last truck share a plate, which is complete but no longer unique.
  group.plates[last] = '浙A11111D'
  group.plates[group.truckVins[0]] = '浙A11111D'
  await page.tap('提交审批')
  await page.shows('车牌号浙A11111D重复')
  await page.tap('我知道了')
  group.plates[group.truckVins[0]] = '浙A22222D'
  await page.tap('提交审批')
  await page.shows('已经提交北斗营运数据审批')
  const { data } = await queryBdsBookingDetail({ id })
  // The plates are kept as one text with commas, in the order of the trucks: the first truck's
  // opens it and the last one's ends it.
  expect(data[0].bookings[0].carNumber).toMatch(/^浙A22222D,.*浙A11111D$/)
})

/** The object storage. One picture reaches it only at the second try. */
function playStorage(late: string) {
  // The names that have been sent so far. The picture named `late` is lost while its name isn't in
  // here yet, so its second try gets through.
  const tries: string[] = []
  class Upload extends EventTarget {
    upload = new EventTarget()
    status = 0
    open = (method: string, url: string) => Object.assign(this, { method, url })
    async send(body: FormData) {
      const { method, url } = this as unknown as Record<'method' | 'url', string>
      const { name } = body.get('file') as File
      const isLost = name === late && !tries.includes(name)
      tries.push(name)
      // A lost picture leaves the status at 0, which is what a request without an answer has. The
      // `loadend` event follows in both cases, as it does in a browser.
      if (!isLost) this.status = (await http(url, { method, headers: {}, body, timeOut: 0 })).status
      this.dispatchEvent(new Event('loadend'))
    }
  }
  vi.stubGlobal('XMLHttpRequest', Upload)
  onTestFinished(() => void vi.unstubAllGlobals())
}

/**
 * Submits a single truck directly, with the same plate and picture on each call; only the contract
 * and the truck's number vary.
 */
const registerOne = (insuranceId: string, vin: string) =>
  saveOrSubmitBeiDouDataApproval({
    registrationType: registrationTypeMap.all,
    notOperateLicenseReason: '',
    bookingNewDTOList: [
      {
        insuranceId,
        registerStatus: 'submit',
        vin,
        carNumber: '浙A11111D',
        bdsStartDate: '2026-03-02',
        operateLicense: operateLicenses.yes,
        driverAttachments: [],
        bdsAttachments: [{ url: demoPhoto('证件') }],
      },
    ],
  })

test('a batch’s failed picture is sent again, and a truck registered on another phone can be left out', async () => {
  await signInAs(cast.salesperson)
  const id = String(demoContractIds.onTheRoad)
  const vins = (await queryBdLeftVin({ id })).data.map(one => one.truckVin)
  // Each file name carries its truck's number, which the cards are expected to show later.
  const pictures = vins.map(vin => photo(`行驶证_${vin}_浙A11111D.png`))
  playStorage(pictures[0].name)
  const page = await mountPage(UploadNew2, { id, type: 'upload' })
  const says = (text: string) => expect.poll(() => shownToast.value?.message).toContain(text)
  const entered = () => page.findAll<HTMLInputElement>('input[maxlength="17"]').map(one => one.element.value)

  await page.tap('全部不办理运营证')
  await page.get('textarea').setValue('自用')
  await page.tap('批量上传行驶证')
  shownChoice.value!.answer(1)
  await flushPromises()
  await chooseInBrowser(...pictures)
  await says('上传失败，请稍后再试')
  // The first card stays blank because its picture was lost; the other pictures fill their cards
  // regardless.
  await expect.poll(entered).toEqual(['', ...vins.slice(1)])
  await page.get('[aria-label=重新上传]').trigger('click')
  await expect.poll(entered).toEqual(vins)

  // The form still holds this truck, so the next submission must be refused with its number.
  await registerOne(id, vins[0])
  await page.tap('提交审批')
  await says(`车架号${vins[0]}已登记`)
  // The first such button belongs to the first card, which holds the truck that was just
  // registered.
  await page
    .findAll('button')
    .find(one => one.text() === '删除')!
    .trigger('click')
  expect(page.text()).toContain('确认要删除北斗营运证登记1吗？')
  await page.tap('确定')
  await page.tap('提交审批')
  await says('提交成功')
})

test('a truck that is registered on another page is no longer missing in the open form, and the last one ends it', async () => {
  await signInAs(cast.salesperson)
  const id = String(demoContractIds.onTheRoad)
  const page = await mountPage(UploadNew2, { id, type: 'upload' })
  const [vin, ...others] = (await queryBdLeftVin({ id })).data.map(one => one.truckVin)
  await page.shows(vin)
  await lookElsewhere(() => registerOne(id, vin))
  await expect.poll(() => page.text()).not.toContain(vin)
  // Other trucks are still waiting, so the form stays open.
  expect(page.texts('button')).toContain('提交审批')
  await lookElsewhere(async () => {
    // With the last of them registered, nothing is left to enter and the form closes.
    for (const other of others) await registerOne(id, other)
  })
  await page.shows('不能再修改')
})

test('a picture that has yet to arrive keeps its card from the next batch, and is dropped only when the user agrees', async () => {
  await signInAs(cast.salesperson)
  playStorage('甲.png')
  const page = await mountPage(UploadNew2, { id: String(demoContractIds.onTheRoad), type: 'upload' })
  // The first picture is lost, yet its card counts as taken. The second batch therefore adds a
  // card instead of filling that one, and the count goes from 1 to 2.
  for (const [name, cards] of [
    ['甲.png', 1],
    ['乙.png', 2],
  ] as const) {
    await page.tap('批量上传道路运输证')
    shownChoice.value!.answer(1)
    await flushPromises()
    await chooseInBrowser(photo(name))
    await expect.poll(() => page.findAll('input[maxlength="17"]')).toHaveLength(cards)
  }
  await page.tap('部分办理运营证')
  // The lost picture alone is enough to bring up the question, as nothing was typed.
  expect(page.text()).toContain('数据可能会丢失，请确认')
})

test('another way of registration drops what was entered only when the user agrees', async () => {
  await signInAs(cast.salesperson)
  const page = await mountPage(UploadNew2, { id: String(demoContractIds.onTheRoad), type: 'upload' })
  await expect.poll(() => page.find('input[maxlength="17"]').exists()).toBe(true)
  const vin = () => page.get<HTMLInputElement>('input[maxlength="17"]')
  await vin().setValue('L1')
  // Cancelling comes first, while there is still an entry to keep; agreeing then empties it.
  for (const [answer, kept] of [
    ['取消', 'L1'],
    ['确定', ''],
  ]) {
    await page.tap('部分办理运营证')
    await page.tap(answer)
    expect(vin().element.value).toBe(kept)
  }
  // Nothing is entered any more, so this change goes through without a question.
  await page.tap('全部办理运营证')
  expect(page.get('[aria-checked=true]').text()).toBe('全部办理运营证')
})

test('whoever comes back to a submission sees that it was approved meanwhile', async () => {
  await signInAs(cast.salesperson)
  const page = await mountPage(UploadNew2, { id: String(demoContractIds.atGate), type: 'view' })
  await page.shows('审批中')
  // Changes the server only; the page can't know before the user comes back to it.
  decideApproval('北斗数据登记')
  await switchApps()
  await expect.poll(() => page.text()).not.toContain('审批中')
})

test("a truck's pictures are called by the end of their addresses", async () => {
  await signInAs(cast.salesperson)
  const id = String(demoContractIds.onTheRoad)
  await registerOne(id, (await queryBdLeftVin({ id })).data[0].truckVin)
  const page = await mountPage(UploadNew2, { id, type: 'view' })
  // Derived from the same demo picture that `registerOne` sends, so the name isn't written out
  // here.
  await page.shows(`运输证图片：${demoPhoto('证件').split('/').at(-1)}`)
})
