/*
 * Checks the addresses and queries of pages, first by types alone, then by mounting a page with a
 * resolved link.
 */
import { expect, expectTypeOf, it } from 'vitest'
import { mountPage, testRouter } from '@/testing/page'
import { link } from './pages'
import { usePage, usePageQuery } from './usePage'

/** The type check runs these cases. */
it('takes known addresses only, with the query of their page', () => {
  const calls = () => {
    const { open } = usePage()
    open('/pages/menu')
    open('/pages/task/taskDetail', { projectId: 3 })
    open(link('pages/task/taskDetail?projectId=3'))
    // @ts-expect-error a misspelt address
    open('/pages/task/taskDetails', { projectId: 3 })
    // @ts-expect-error any text
    open(String('/pages/menu'))
    // @ts-expect-error no query
    open('/pages/task/taskDetail')
    // @ts-expect-error an unknown key
    open('/pages/task/taskDetail', { projectId: 3, id: 3 })
    // @ts-expect-error a key for a page without a query
    open('/pages/menu', { id: 3 })
    return usePageQuery('/pages/task/applyChange')
  }
  expectTypeOf(calls).returns.toExtend<{ projectId: string; isApprove?: 'true' | 'false' }>()
})

it('reads a link alike, however often it was handed on', async () => {
  let read: object = {}
  const setup = () => {
    read = { from: 'menu', ...usePageQuery('/svcdesk/exclusive/back/detail') }
    return () => null
  }
  // The router decodes once, which leaves `%E5%BC%A0` for `name`, still to be decoded, and `5%`
  // for `rate`, which `decodeURIComponent` would reject. The address in `file` must keep its own
  // escapes.
  const encodedTwice = 'name=%25E5%25BC%25A0&rate=5%25&file=https://a.example/%25E5%25BC%25A0'
  // The repeated `id` arrives as an array and the bare `share` as null, which the cast below
  // hides.
  const { query } = testRouter.resolve(`/test?id=7&from=feishu&id=7&share&${encodedTwice}`)
  await mountPage({ setup }, query as Record<string, string>)
  expect(read).toEqual({
    id: '7',
    from: 'feishu',
    name: '张',
    rate: '5%',
    file: 'https://a.example/%E5%BC%A0',
  })
})
