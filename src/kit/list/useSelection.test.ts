import { expect, it } from 'vitest'
import { nextTick, reactive } from 'vue'
import type { PagedList } from './usePagedList'
import { useSelection } from './useSelection'

type Row = { id: string; taken?: boolean }

/** A list as `usePagedList` keeps it, and its ticked rows. */
function ticking(...ids: string[]) {
  const list = reactive({ rows: [], total: 0, status: 'loading' }) as unknown as PagedList<Row>
  const selection = useSelection(list, 'id', row => !row.taken)
  async function show(text: string, status: PagedList['status'] = 'loadmore', answer: unknown = {}) {
    const rows = text.split('').map(id => ({ id: id.toLowerCase(), taken: id < 'a' }))
    Object.assign(list, { rows, status, answer })
    await nextTick()
    return selection.rows.map(row => row.id).join('')
  }
  const tick = () => ids.forEach(id => selection.toggle(list.rows.find(row => row.id === id)!))
  const search = () => show('', 'loading', null)
  return { selection, show, search, tick }
}

it.each([
  ['one that has gone', 'acd', 'cd'],
  ['one that a colleague has taken', 'aBcd', 'cd'],
  ['none that a shorter reload leaves out', 'ab', 'bcd'],
  ['all when nothing is left', '', ''],
])('loses the ticks of rows that can no longer be selected: %s', async (_, reloaded, left) => {
  const { show, tick } = ticking('b', 'c', 'd')
  await show('abcd')
  tick()
  expect(await show(reloaded, reloaded ? 'loadmore' : 'nomore')).toBe(left)
})

it('notices what has gone from a later page once that is loaded again', async () => {
  const { show, tick } = ticking('a', 'd')
  await show('abcd')
  tick()
  const answer = {}
  expect(await show('ab', 'loadmore', answer)).toBe('ad')
  expect(await show('abce', 'loadmore', answer)).toBe('a')
})

it('keeps the ticks of rows that a search hides', async () => {
  const { show, search, tick } = ticking('a', 'b')
  await show('abc')
  tick()
  await search()
  expect(await show('bx', 'nomore')).toBe('ab')
})

it('ticks all that can be ticked, and leaves alone what a search hides', async () => {
  const { selection, show, search, tick } = ticking('a')
  await show('abC')
  tick()
  expect(selection.all).toBe(false)
  selection.all = true
  expect(selection.rows.map(row => row.id)).toEqual(['a', 'b'])
  await search()
  await show('d')
  selection.all = true
  expect(selection.all).toBe(true)
  selection.all = false
  expect(selection.rows.map(row => row.id)).toEqual(['a', 'b'])
})
