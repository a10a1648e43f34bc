/*
 * Fills in the form for invoice titles on the mounted page, then checks through direct API calls
 * or the page itself what has become of the entry. Between them the tests cover required fields,
 * access from another organisation, a change made by someone else during editing, drafts that
 * outlive the app, and an answer that never arrives.
 */
import { expect, test } from 'vitest'
import { cast } from '@server/core/cast'
import { allAnswered, loseAnswer, person, refused, signInAs } from '@server/testing'
import { historyInvoiceDelete, historyInvoiceList, historyInvoiceUpdate } from '@/api/serviceStation/invoice'
import SearchBox from '@/kit/list/SearchBox.vue'
import { endApp, mountPage } from '@/testing/page'
import HistoryInvoice from './historyInvoice.vue'

test('a title is complete without a bank only for a person, and stays in its organisation', async () => {
  await signInAs(cast.serviceAdvisor)
  const page = await mountPage(HistoryInvoice)
  const fill = (label: string, text: string) => page.get(`input[placeholder="请输入${label}"]`).setValue(text)

  await page.tap('新增开票信息')
  await fill('抬头名称', '赵建国')
  await fill('电子邮箱', 'zhao@korvel.example')
  await fill('联系电话', '13900139000')
  // The three fields aren't enough for the kind that is chosen at first. Once the second radio,
  // the person, is chosen, an identity number completes the form without any bank.
  expect(page.texts('button:disabled')).toContain('保存')
  await page.findAll('[role=radio]')[1].trigger('click')
  await fill('证件号码', '330102199001011234')
  await page.tap('保存')
  expect(page.get('[role=status]').text()).toBe('新增成功')
  expect(page.get('.card').text()).toContain('赵建国 个人')

  const query = { invoiceName: '赵建国', orgType: '', pageNum: 1, pageSize: 10 } as const
  const [title] = (await person(cast.serviceAdvisor)(historyInvoiceList, query)).list!
  expect(title).toMatchObject({ customerName: '赵建国', idNo: '330102199001011234' })
  // These changes go straight to the API, past the form, so the server has to refuse them itself:
  // a name of one space counts as empty, and a person's title lacks what an ENTERPRISE needs.
  for (const [change, message] of [
    [{ invoiceName: ' ' }, '请输入抬头名称'],
    [{ orgType: 'ENTERPRISE' }, '请完善开票信息'],
  ] as const)
    await refused(historyInvoiceUpdate({ ...title, ...change }), message)
  const stranger = person(cast.salesperson)
  expect((await stranger(historyInvoiceList, query)).total).toBe(0)
  // The title exists, but the stranger is told that it doesn't, in line with the empty list he
  // gets.
  await refused(stranger(historyInvoiceDelete, { id: title.id! }), '开票信息不存在')
})

test("a company's title takes no identity number along that was typed for a person", async () => {
  await signInAs(cast.serviceAdvisor)
  const page = await mountPage(HistoryInvoice)
  const fill = (label: string, text: string) => page.get(`input[placeholder="请输入${label}"]`).setValue(text)
  await page.tap('新增开票信息')
  const [company, individual] = page.findAll('[role=radio]')
  await individual.trigger('click')
  await fill('证件号码', '330102199001011234')
  await company.trigger('click')
  // One number fills all six fields, so it is also the name that the query below searches for and
  // the bank that it expects.
  for (const label of ['抬头名称', '税号', '注册地址', '开户银行', '银行账户', '联系电话'])
    await fill(label, '13900139000')
  await fill('电子邮箱', 'zhao@korvel.example')
  await page.tap('保存')
  const query = { invoiceName: '13900139000', orgType: '', pageNum: 1, pageSize: 10 } as const
  // Matching against an array checks its length as well, so exactly one title may be found.
  expect((await historyInvoiceList(query)).list).toMatchObject([{ idCard: '', bank: '13900139000' }])
})

test('an edited title keeps what a colleague has changed meanwhile, also the name that it was found by', async () => {
  await signInAs(cast.serviceAdvisor)
  const page = await mountPage(HistoryInvoice)
  page.getComponent(SearchBox).vm.$emit('update:modelValue', '岚川')
  await allAnswered()
  await page.tap('编辑')
  const query = { invoiceName: '', orgType: '', pageNum: 1, pageSize: 10 } as const
  // Takes the first title of the unfiltered list, so it still finds the title after its name has
  // changed.
  const stored = async () => (await historyInvoiceList(query)).list![0]
  const changes = { invoiceName: '临港集运有限公司', bank: '岚川银行城东支行' }
  // Plays the colleague. It must run after the form has been opened and before it is saved, so
  // that the form holds outdated values. The new name no longer contains 岚川, the text searched
  // for.
  await historyInvoiceUpdate({ ...(await stored()), ...changes })
  await page.get('input[placeholder="请输入联系电话"]').setValue('13900139000')
  await page.tap('保存')
  await page.shows('更新成功')
  // Only the phone was edited in the form, so name and bank must be the colleague's and not those
  // the form was opened with.
  expect(await stored()).toMatchObject({ phone: '13900139000', ...changes })
})

test('what was entered is there again after the phone has ended the app, for the title that it is about', async () => {
  await signInAs(cast.serviceAdvisor)
  async function open(button: string) {
    const page = await mountPage(HistoryInvoice)
    await page.tap(button)
    return page.get<HTMLInputElement>('input[placeholder="请输入银行账户"]')
  }
  await (await open('编辑')).setValue('6200 1111')
  await endApp()
  // The draft belongs to the edited title, so a new one starts empty. Opening the empty form must
  // not discard that draft either, as the next step shows.
  expect((await open('新增开票信息')).element.value).toBe('')
  expect((await open('编辑')).element.value).toBe('6200 1111')
})

test('a new title whose answer got lost is in the list once its form is closed', async () => {
  await signInAs(cast.serviceAdvisor)
  const page = await mountPage(HistoryInvoice)
  await page.tap('新增开票信息')
  await page.findAll('[role=radio]')[1].trigger('click')
  await page.get('input[placeholder="请输入抬头名称"]').setValue('赵建国')
  await page.get('input[placeholder="请输入电子邮箱"]').setValue('zhao@korvel.example')
  // The title gets stored although the page sees a failure, because only the answer is lost.
  loseAnswer(/add/i)
  await page.tap('保存')
  await page.shows('新增开票信息时发生了错误')
  // The page was told of an error, so the title can only appear if the list is brought up to date
  // after the form closes.
  await page.get('[aria-label=关闭]').trigger('click')
  await page.shows('赵建国 个人')
})
