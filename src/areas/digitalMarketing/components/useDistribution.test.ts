import { range } from 'es-toolkit'
import { expect, test } from 'vitest'
import { defineComponent, h, ref } from 'vue'
import { getEmployee } from '@/api/digitalMarketing/leads'
import { storeAgentList, storeTodos } from '@/api/digitalMarketing/pending'
import { shownToast } from '@/runtime/feedback'
import { mountPage } from '@/testing/page'
import { firstWrong } from '@/utils/checks'
import { cast } from '@server/core/cast'
import { intercept, loseAnswer, signInAs } from '@server/testing'
import Distribution from './distribution.vue'
import { useDistribution } from './useDistribution'

const planFor = (leads: number) =>
  useDistribution(
    () => range(leads).map(String),
    () => [1, 2, 3],
  )

test.each([
  [7, [3, 2, 2]],
  [2, [1, 1, 0]],
  [375, [125, 125, 125]],
])('%i leads are split evenly', (leads, counts) => {
  const plan = planFor(leads)
  plan.selectAll(true)
  plan.average()
  expect([1, 2, 3].map(plan.countOf)).toEqual(counts)
  expect(firstWrong(plan.checks())).toBeUndefined()
})

test('leads go out in the order of both lists, and an unticked person keeps none', () => {
  const plan = planFor(3)
  ;[3, 2, 2].forEach(plan.add)
  plan.selectRadio(2, false)
  expect(firstWrong(plan.checks())).toBe('线索还未分配完，请分配完线索')
  ;[1, 1, 1].forEach(plan.add)
  expect(shownToast.value?.message).toBe('已无更多线索分配')
  expect(plan.shares()).toEqual([
    { salesmanId: 1, ids: ['0', '1'] },
    { salesmanId: 3, ids: ['2'] },
  ])
})

test('a single lead goes to the first who is ticked, and nobody gets more than 99 by hand', () => {
  const single = planFor(1)
  single.selectRadio(2, true)
  single.selectRadio(1, true)
  expect(single.shares()).toEqual([{ salesmanId: 2, ids: ['0'] }])
  const many = planFor(120)
  range(100).forEach(() => many.add(1))
  expect([many.countOf(1), shownToast.value?.message]).toEqual([99, '最多分配99条'])
})

/** The sheet with all leads that wait for somebody, shared out evenly between two of the store. */
async function shareOut() {
  await signInAs(cast.provinceManager)
  const people = (await getEmployee({ phoneOrName: '' })).employeeList!.slice(0, 2)
  const { list } = await storeAgentList({ commissionType: storeTodos.toAssign, pageNum: 1, pageSize: 99 })
  const show = ref(true)
  const marked = ref(list.map(({ id }) => id))
  const close = (on: boolean) => (show.value = on)
  const page = await mountPage(
    defineComponent(
      () => () => h(Distribution, { allClueId: marked.value, show: show.value, 'onUpdate:show': close }),
    ),
  )
  for (const { name } of people)
    await page
      .findAll('[role=checkbox]')
      .find(one => one.text().includes(name))!
      .trigger('click')
  await page.tap('平均分配')
  return { page, show, marked, people, all: list.length }
}

test('what was shared out is there again after a look at the list, unless other leads are marked', async () => {
  const { page, show, marked, all } = await shareOut()
  async function reopen(leads: string[]) {
    await page.get('[aria-label=关闭]').trigger('click')
    expect(show.value).toBe(false)
    marked.value = leads
    show.value = true
  }
  await reopen([...marked.value])
  await page.shows('分配给2人 剩余可分配：0')
  await reopen(marked.value.slice(1))
  await page.shows(`分配给0人 剩余可分配：${all - 1}`)
})

test('leads that were handed out and have come back are shared out anew', async () => {
  const { page, show } = await shareOut()
  await page.tap('确认')
  await expect.poll(() => show.value).toBe(false)
  show.value = true
  await page.shows('分配给0人')
})

test('when not all can be handed out, a message that stays says how many went', async () => {
  const { page, show, people, all } = await shareOut()
  intercept((url, { body }) =>
    url.includes('assign/clue') && String(body).includes(String(people[1].accountId))
      ? Response.json({ code: 400, message: '线索已被分配' }, { status: 400 })
      : undefined,
  )
  await page.tap('确认')
  const [sent, left] = [Math.ceil(all / 2), Math.floor(all / 2)]
  await page.shows(`已分配${sent}条，其余${left}条未分配：线索已被分配`)
  expect(show.value).toBe(false)
})

test('leads whose answer got lost are not called left over, and the next tap hears of all', async () => {
  const { page, show } = await shareOut()
  loseAnswer(/assign\/clue/)
  await page.tap('确认')
  await page.shows('网络超时')
  expect([page.text().includes('未分配'), show.value]).toEqual([false, true])
  await page.tap('确认')
  await page.shows('线索分配成功')
})
