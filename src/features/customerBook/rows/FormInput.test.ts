/*
 * Mounts one row of a form on a reactive record and checks what it shows, writes back and dials
 * for different keys, row options and records. `mountRow` hands each test the page, the record and
 * a spy for the row's click. A test can thus act on the page and read the record, or change the
 * record and look at the page again. Dialling goes to a spy on `phone`, and a refusal is read from
 * `shownToast`.
 */
import { flushPromises } from '@vue/test-utils'
import { expect, test, vi } from 'vitest'
import { defineComponent, h, reactive } from 'vue'
import * as phone from '@/device/phone'
import { shownToast } from '@/runtime/feedback'
import { mountPage } from '@/testing/page'
import FormInput from './FormInput.vue'

type Item = InstanceType<typeof FormInput>['item']

async function mountRow(item: Item, record: Record<string, unknown>) {
  const valueItem = reactive(record)
  const onClick = vi.fn()
  const page = await mountPage(defineComponent(() => () => h(FormInput, { item, valueItem, onClick })))
  return { page, valueItem, onClick }
}

test('a text goes into the record as it is typed, and a longer stored one stays whole', async () => {
  const record = { canModify: true, name: '岚川市恒远物流有限公司' }
  // The stored name has 11 characters against a `maxlength` of 4. The limit is for typing only, so
  // the input must still show the stored name uncut.
  const { page, valueItem } = await mountRow({ key: 'name', name: '姓名', maxlength: 4 }, record)
  const input = page.get<HTMLInputElement>('input')
  expect(input.element.value).toBe(record.name)
  expect(input.attributes('maxlength')).toBe('4')
  await input.setValue('陈立')
  expect(valueItem.name).toBe('陈立')
})

// `shown` is true where the number is dialled as stored, false where there must be no button, and
// a text where something else is dialled: `nationName` 66 and 812000111 give "+66 812000111".
test.each([
  ['a mobile number', '13800138000', { canModify: true }, true],
  ['a landline number', '010-1234567', { canModify: true }, true],
  ['no number yet', '1380013', { canModify: true }, false],
  ['a locked record', '13800138000', { canModify: false }, false],
  ['a number abroad', '812000111', { canModify: true, nationName: '66' }, '+66 812000111'],
])('the call button with %s', async (_, officePhone, record, shown) => {
  const dial = vi.spyOn(phone, 'dial').mockImplementation(() => {})
  const { page } = await mountRow(
    { key: 'officePhone', isShowCall: true },
    { ...record, officePhone, phone: '13900139000' },
  )
  const button = page.find('.call-button')
  expect(button.exists()).toBe(Boolean(shown))
  if (shown) await button.trigger('click')
  // The record holds a second number under `phone`. It must not be dialled, because the row calls
  // the number under its own `key`.
  expect(dial.mock.calls).toEqual(shown ? [[shown === true ? officePhone : shown]] : [])
})

test('a row that locks itself calls mobile numbers only', async () => {
  const dial = vi.spyOn(phone, 'dial').mockImplementation(() => {})
  const { page, valueItem } = await mountRow(
    { key: 'tel', isShowCall: true, isDisabled: true },
    { tel: '010-1234567' },
  )
  // This landline number was dialled in the table above, where the record could be modified. With
  // `isDisabled` on the row the button is there too, but the tap only brings a message.
  await page.get('.call-button').trigger('click')
  expect(shownToast.value?.message).toBe('请输入正确的手机号')
  valueItem.tel = '+8613800138000'
  await flushPromises()
  await page.get('.call-button').trigger('click')
  // One call in the list also proves that the first tap dialled nothing. The mobile number keeps
  // its +86.
  expect(dial.mock.calls).toEqual([['+8613800138000']])
})

// `times` is how often the page hears the tap: a lock on either the record or the row is enough to
// silence it.
test.each([
  ['an open record', {}, { canModify: true }, 1],
  ['a locked record', {}, { canModify: false }, 0],
  ['a locked row', { isDisabled: true }, { canModify: true }, 0],
])('a row to choose asks the page: %s', async (_, item, record, times) => {
  const { page, onClick } = await mountRow({ key: 'position', isShowArrow: true, ...item }, record)
  await page.get('.row').trigger('click')
  expect(onClick).toHaveBeenCalledTimes(times)
})

test('a remark is typed on several lines even if it is described as chosen', async () => {
  const { page } = await mountRow({ key: 'remark', isShowArrow: true }, { canModify: true, remark: '' })
  expect(page.find('textarea').exists()).toBe(true)
})

test('a birthday is a calendar and a date', async () => {
  const { page, valueItem } = await mountRow(
    { key: 'birthday', isShowArrow: true },
    { canModify: true, birthday: '1990-05-01', dayType: '' },
  )
  const [calendar, date] = page.findAll('.pair button')
  expect([calendar.text(), date.text()]).toEqual(['请选择', '1990-05-01'])

  const confirm = async (sheet: string) => {
    await page.get(`[aria-label="${sheet}"] .van-button`).trigger('click')
    await flushPromises()
  }
  await calendar.trigger('click')
  // The second option is the solar calendar, stored as `dayType` 2. The lunar one is 1, as the
  // read-only test below shows.
  await page.findAll('[role=option]')[1].trigger('click')
  await flushPromises()
  await date.trigger('click')
  const years = page.findAll('[aria-label="请选择联系人生日"] .van-picker-column')[0]
  // The column of years has to end with the current one, hence the `$` in the pattern.
  expect(years.text()).toMatch(new RegExp(`${new Date().getFullYear()}年$`))
  await confirm('请选择联系人生日')
  // Confirming turns the stored text into a timestamp of local midnight. Months count from 0 in
  // `Date`, so 4 is May.
  expect(valueItem).toMatchObject({ dayType: 2, birthday: new Date(1990, 4, 1).getTime() })
  expect(calendar.text()).toBe('阳历')
  await page.get('[aria-label=清除]').trigger('click') // a calendar alone can't be saved
  expect(valueItem).toMatchObject({ dayType: '', birthday: '' })
})

// Neither record has `canModify`, so the calendar and the date are joined into one text, and a
// missing birthday becomes a dash.
test.each([
  [{ birthday: '1990-05-01', dayType: 1 }, '农历 1990-05-01'],
  [{}, '-'],
])('a birthday that is only read has no choices: %o', async (record, text) => {
  const { page } = await mountRow({ key: 'birthday', isShowArrow: true }, record)
  expect(page.texts('.value')).toEqual([text])
  expect(page.find('.value button').exists()).toBe(false)
})
