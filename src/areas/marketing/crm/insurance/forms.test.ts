import { expect, test } from 'vitest'
import { defineComponent, reactive } from 'vue'
import { cast } from '@server/core/cast'
import { keepMade } from '@server/core/files'
import { demoContractIds } from '@server/marketing/contracts/demo'
import { ordersOf } from '@server/marketing/contracts/orders'
import { signInAs } from '@server/testing'
import { mountPage } from '@/testing/page'
import Tasks from './index.vue'
import { blankCard, type Sheet } from './truckCards'
import Upload from './upload.vue'
import { useRecognition } from './useRecognition'

test.each<[string, (sheet: Sheet) => unknown, string[]]>([
  ['the card before it is deleted', sheet => sheet.forms.shift(), ['A', '']],
  ['its own card is deleted', sheet => sheet.forms.splice(1, 1), ['', '']],
  ['the way is changed', sheet => (sheet.forms = [blankCard(1), blankCard(1)]), ['', '']],
  ['its truck goes without a licence', sheet => (sheet.forms[1].operateLicense = 2), ['', '', '']],
])('a recognition fills no other card when meanwhile %s', async (_, change, vins) => {
  await signInAs(cast.salesperson)
  const forms = [blankCard(1), blankCard(1), blankCard(1)]
  forms[1].bdsAttachments = [{ url: keepMade('道路运输证_A_浙A1_2026-03-02.png', '') }]
  const sheet = reactive<Sheet>({ registerType: 'part', notHandleReason: '', forms })
  let recognition!: ReturnType<typeof useRecognition>
  await mountPage(
    defineComponent(() => {
      recognition = useRecognition(sheet, () => ['A'])
      return () => null
    }),
  )
  const reading = recognition.recognise(sheet.forms[1], 'bdsAttachments')
  change(sheet)
  await reading
  expect(sheet.forms.map(card => card.truckVin)).toEqual(vins)
})

test('of the trucks named in the address only the open ones are ticked', async () => {
  await signInAs(cast.salesperson)
  const id = demoContractIds.atGate
  const vins = ordersOf({ id }).map(order => order.vin)
  // The first waits for its approval.
  const page = await mountPage(Upload, { id: String(id), formType: 'bx', vinList: `${vins[0]},${vins[5]}` })
  await expect.poll(() => page.findAll('[aria-checked=true]').map(box => box.text())).toEqual([vins[5]])
})

test("a manager reads his people's tasks, and is offered no upload", async () => {
  await signInAs(cast.provinceManager)
  const page = await mountPage(Tasks)
  await expect.poll(() => page.text()).toContain('北斗未完成')
  expect(page.findAll('button').map(button => button.text())).not.toContain('上传北斗')
})
