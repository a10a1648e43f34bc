import { expect, test, vi } from 'vitest'
import DateRange from '@/kit/form/DateRange.vue'
import { mountPage, switchApps } from '@/testing/page'
import { cast } from '@server/core/cast'
import { regionalLeads } from '@server/marketing/leads/leads'
import { intercept, person, signInAs, todosOf } from '@server/testing'
import SearchMultiSelect from './components/searchMultiSelect.vue'
import list from './list.vue'

test('the tabs have their counts without the rows, and lose them when those fail', async () => {
  await signInAs(cast.provinceManager)
  let failing = 'pool-list'
  intercept(url => (url.includes(failing) ? new Response('{}', { status: 500 }) : undefined))
  const page = await mountPage(list)
  const tabs = () => page.findAll('[role=tab]')
  await expect.poll(() => tabs()[1].text()).toMatch(/^待跟进\([1-9]\d*\)$/)
  failing = 'countByStatus'
  await tabs()[1].trigger('click')
  await expect.poll(() => tabs()[1].text()).toBe('待跟进')
})

test('whoever searches before the first counts have come reads those of what he has found', async () => {
  await signInAs(cast.provinceManager)
  let answer = () => {}
  const slow = new Promise<void>(resolve => (answer = resolve))
  const asked: string[] = []
  intercept(async url => {
    if (url.includes('countByStatus') && asked.push(url) === 1) await slow
  })
  const page = await mountPage(list)
  await page.get('input').setValue('没有这样的线索')
  await page.get('input').trigger('keypress', { keyCode: 13 })
  answer()
  await page.shows('全部(0)')
  expect(asked).toHaveLength(2)
})

async function openAssignment(answer: Parameters<typeof intercept>[0] = () => {}) {
  await signInAs(cast.provinceManager)
  intercept(answer)
  const page = await mountPage(list)
  const find = (selector: string, text: string) =>
    vi.waitUntil(() =>
      [...document.querySelectorAll<HTMLElement>(selector)].findLast(one => one.textContent.includes(text)),
    )
  const tap = async (text: string) => (await find('button', text)).click()
  const lead = regionalLeads.find(one => one.memberId === cast.salesperson.memberId && one.status === 10)!
  await tap('批量分配')
  ;(await find('article', lead.number)).click()
  await page
    .findAll('button')
    .findLast(one => one.text() === '分配')!
    .trigger('click')
  await tap('确认')
  await tap(cast.thirdSalesperson.name)
  return { page, lead, find, tap }
}

test('the confirmed leads are assigned, though the list has reloaded behind the sheet', async () => {
  const { lead, find, tap } = await openAssignment()
  regionalLeads.update(lead.id, { name: '改过名字' })
  await switchApps()
  await find('article', '改过名字')
  await tap('确认分配')
  await expect.poll(() => regionalLeads.get(lead.id)!.memberId).toBe(cast.thirdSalesperson.memberId)
})

test('of people who come without an id, the chosen one is marked and gets the leads', async () => {
  const people = [cast.secondSalesperson, cast.thirdSalesperson]
  const data = people.map(({ memberId: accountId, name }) => ({ accountId, name }))
  const { page, lead, tap } = await openAssignment(url =>
    url.includes('deptSalesmanByName') ? Response.json({ data }) : undefined,
  )
  expect(page.findAll('[role=radio][aria-checked=true]')).toHaveLength(1)
  await tap('确认分配')
  await expect.poll(() => regionalLeads.get(lead.id)!.memberId).toBe(cast.thirdSalesperson.memberId)
})

test('the filter opens as it is in force', async () => {
  await signInAs(cast.provinceManager)
  const page = await mountPage(list)
  const range = async () => {
    await page
      .get('.page-top')
      .findAll('button')
      .find(one => one.text() === '筛选')!
      .trigger('click')
    return page.getComponent(DateRange)
  }
  const [kept, dropped] = ['2026-01-01', '2026-02-01']
  ;(await range()).vm.$emit('update:start', kept)
  await page.tap('确认')
  ;(await range()).vm.$emit('update:start', dropped)
  await page.findAll('[aria-label=关闭]').at(-1)!.trigger('click')
  expect((await range()).props('start')).toBe(kept)
})

test('the filter names people by their accounts', async () => {
  await signInAs(cast.provinceManager)
  const asked: number[][] = []
  intercept((url, { body }) => {
    if (url.includes('deptSalesmanByName'))
      return Response.json({ data: [{ id: 7, accountId: 9007, name: '章明' }] })
    if (url.includes('pool-list')) asked.push(JSON.parse(String(body)).accountIdList)
  })
  const page = await mountPage(list)
  await page.tap('筛选')
  const people = page.findAllComponents(SearchMultiSelect).at(-1)!
  const [{ id }] = await vi.waitUntil(() => people.props('entries').length && people.props('entries'))
  people.vm.$emit('update:modelValue', [id])
  await page.tap('确认')
  await expect.poll(() => asked.at(-1)).toEqual([9007])
})

test('a to-do to give out a lead shows that one alone', async () => {
  await signInAs(cast.provinceManager)
  const todos = await todosOf(person(cast.provinceManager), '（')
  const { title, appUrl } = todos.find(one => one.bizTypeDesc === '区域线索分配')!
  const query = Object.fromEntries(new URL(appUrl!, 'http://app').searchParams)
  const page = await mountPage(list, query)
  await page.shows('全部(1)')
  expect(title).toContain(page.get('article h2').text())
})
