import { flushPromises } from '@vue/test-utils'
import { expect, test } from 'vitest'
import { cast } from '@server/core/cast'
import { signInAs } from '@server/testing'
import { searchText } from '@/features/search/useSearchPage'
import { mountPage } from '@/testing/page'
import Search from './index.vue'

const openSearch = (query = {}) => mountPage(Search, { key: 'myClues', ...query })
type Page = Awaited<ReturnType<typeof openSearch>>

const tap = (page: Page, name: string) =>
  page
    .findAll('button')
    .find(button => [button.text(), button.attributes('aria-label')].includes(name))!
    .trigger('click')
const history = (page: Page) => page.texts('button.text')

async function search(page: Page, text: string) {
  if (text) await page.get('input').setValue(text)
  await page.get('input').trigger('keypress', { keyCode: 13 })
  page.unmount()
}

test('texts are remembered for each user and list, the latest first, at most 20', async () => {
  await signInAs(cast.serviceAdvisor)
  for (let number = 1; number <= 20; number++) await search(await openSearch(), `客户${number}`)
  await search(await openSearch(), '客户3')
  expect(history(await openSearch()).slice(0, 3)).toEqual(['客户3', '客户20', '客户19'])
  await search(await openSearch(), '新客户')
  const texts = history(await openSearch())
  expect([texts.length, texts[0], texts.at(-1)]).toEqual([20, '新客户', '客户2'])

  expect(history(await openSearch({ key: 'pending' }))).toEqual([])
  await signInAs(cast.salesperson)
  expect(history(await openSearch())).toEqual([])
})

test('the text goes back to the list that asked for it, also an empty one', async () => {
  await signInAs(cast.serviceAdvisor)
  await search(await openSearch(), '恒远')
  expect(searchText().take()).toEqual({ text: '恒远' })
  await search(await openSearch({ searchMethodKey: 'getSearchlistPending' }), 'VIN7')
  expect([searchText('getSearchlistPending').take(), searchText().get()]).toEqual([
    { text: 'VIN7' },
    undefined,
  ])
  await search(await openSearch(), '')
  expect(searchText().take()).toEqual({ text: '' })
  await tap(await openSearch(), '恒远')
  expect(searchText().take()).toEqual({ text: '恒远' })
  await tap(await openSearch(), '取消')
  expect(searchText().take()).toBeUndefined()
})

test('the history goes once the user has confirmed', async () => {
  await signInAs(cast.serviceAdvisor)
  await search(await openSearch(), '恒远')
  const page = await openSearch()
  for (const [answer, left] of [
    ['取消', ['恒远']],
    ['确定', []],
  ] as const) {
    await tap(page, '清除')
    await page
      .findAll('.van-dialog button')
      .find(one => one.text() === answer)!
      .trigger('click')
    await flushPromises()
    expect(history(page)).toEqual(left)
  }
  expect(history(await openSearch())).toEqual([])
})
