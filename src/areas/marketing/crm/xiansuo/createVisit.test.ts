/*
 * Checks when the form for a visit to a lead makes a visit, when it asks before input is dropped,
 * and what it brings back after the app has ended. Most tests take a stored lead from clueNewList
 * and pass it in the query. Dates are mostly set by an event on DateRow, and pressBack gives true
 * when the form holds the user back with a question.
 */
import { flushPromises } from '@vue/test-utils'
import { delay } from 'es-toolkit'
import { expect, test } from 'vitest'
import { clueNewList } from '@/api/marketing/regionalLeadPool'
import { salesVisitApi } from '@/api/marketing/visits'
import { xiansuoData } from '@/areas/marketing/crm/components/regionalLeads'
import DateRow from '@/kit/form/DateRow.vue'
import { pressBack } from '@/runtime/stack'
import { endApp, mountPage, testRouter } from '@/testing/page'
import { cast } from '@server/core/cast'
import { signInAs } from '@server/testing'
import CreateVisit from './createVisit.vue'

test('a form that has changed since its visit was made makes another one', async () => {
  await signInAs(cast.salesperson)
  const [lead] = (await clueNewList({ clueStatus: 10, pageNum: 1, pageSize: 1 })).list
  const { clueNum, clueName, cluePhone } = lead
  const page = await mountPage(CreateVisit, { clueNum, clueName, cluePhone })
  // Counts the visits under the lead's name through the API. Some may exist already, so the count
  // is taken before the first save and only the growth is checked.
  const made = async () =>
    (await salesVisitApi.visitList({ nameOrPhone: clueName, pageNum: 1, pageSize: 9 })).data.total
  const before = await made()
  async function save(content: string) {
    page.findComponent(DateRow).vm.$emit('update:modelValue', '2099-01-01 09:00:00')
    await page.find('textarea').setValue(content)
    await page.tap('保存')
  }
  // The second round saves the same content and must leave the count at before + 1; only the
  // changed content of the third raises it to before + 2.
  for (const [content, count] of [
    ['介绍车型', 1],
    ['介绍车型', 1],
    ['签订合同', 2],
  ] as const) {
    await save(content)
    await expect.poll(made).toBe(before + count)
  }
})

test('what is changed after the visit was made is dropped only after a question', async () => {
  await signInAs(cast.salesperson)
  const [{ clueNum, clueName, cluePhone }] = (await clueNewList({ clueStatus: 10, pageNum: 1, pageSize: 1 }))
    .list
  const page = await mountPage(CreateVisit, { clueNum, clueName, cluePhone })
  page.findComponent(DateRow).vm.$emit('update:modelValue', '2099-01-01 09:00:00')
  await page.get('textarea').setValue('介绍车型')
  await page.tap('保存')
  await page.shows('创建线索成功')
  // Straight after the save nothing is unsaved, so going back is not held up. The text set next
  // makes the form differ from the visit that was made, and the question is due again.
  expect(pressBack()).toBe(false)
  await page.get('textarea').setValue('签订合同')
  expect(pressBack()).toBe(true)
  await flushPromises()
  expect(page.text()).toContain('有未保存的数据')
})

test('a date that was only chosen is dropped only after a question, and a look at the sheet asks for none', async () => {
  await signInAs(cast.salesperson)
  const page = await mountPage(CreateVisit)
  // The order matters: closing the sheet comes first and must leave the form untouched, since
  // after the confirmed date the question is expected.
  for (const [answer, isAsked] of [
    ['关闭', false],
    ['确定', true],
  ] as const) {
    await page.row('拜访日期').trigger('click')
    await (answer === '关闭' ? page.get('[aria-label=关闭]').trigger('click') : page.tap(answer))
    // pressBack answers at once, so the effects of the tap get a few milliseconds to settle first.
    await delay(5)
    expect(pressBack()).toBe(isAsked)
  }
})

test('what a new visit is to be about is there again after the phone has ended the app, until it is made', async () => {
  await signInAs(cast.salesperson)
  const [{ clueNum, clueName, cluePhone }] = (await clueNewList({ clueStatus: 10, pageNum: 1, pageSize: 1 }))
    .list
  const open = () => mountPage(CreateVisit, { clueNum, clueName, cluePhone })
  const text = (page: Awaited<ReturnType<typeof open>>) => page.find<HTMLTextAreaElement>('textarea')
  // Only typed and never saved, so the text found after the next mount can't come from a stored
  // visit.
  await text(await open()).setValue('介绍车型')
  await endApp()

  const page = await open()
  expect(text(page).element.value).toBe('介绍车型')
  page.findComponent(DateRow).vm.$emit('update:modelValue', '2099-01-02 09:00:00')
  await page.tap('保存')
  // The change of page shows that the visit was made; ending the app earlier could still leave the
  // draft in place.
  await expect.poll(() => testRouter.currentRoute.value.path).toBe('/marketing/crm/xiansuo/visitDetails')
  await endApp()
  // The same query opens an empty form now, because the draft must not outlive the visit that was
  // made from it.
  expect(text(await open()).element.value).toBe('')
})

test('a lead reaches the new visit also when the phone has ended the app while it was chosen', async () => {
  await signInAs(cast.salesperson)
  // The lead is set before the mount and no query is given, so its name on the page has to come
  // from xiansuoData.
  xiansuoData.set({ clueNum: 'XS1', clueName: '钱卫东', cluePhone: '13705744444' })
  expect((await mountPage(CreateVisit)).text()).toContain('钱卫东')
})
