import { flushPromises } from '@vue/test-utils'
import { expect, test, vi } from 'vitest'
import { defineComponent, h, nextTick, reactive } from 'vue'
import { mountPage } from '@/testing/page'
import PagedList from './PagedList.vue'
import { usePagedList } from './usePagedList'

test('rows that stay during another search say that it is on its way', async () => {
  const answers: ((rows: string[]) => void)[] = []
  const filter = reactive({ keyword: '' })
  const view = defineComponent(() => {
    const list = usePagedList(() => new Promise<string[]>(resolve => answers.push(resolve)), filter, {
      keepRows: true,
    })
    return () => h(PagedList, { list }, { default: ({ row }: { row: unknown }) => String(row) })
  })
  const page = await mountPage(view)
  const answer = (rows: string[]) => (answers.at(-1)!(rows), flushPromises())
  const saysLoading = () => page.text().includes('正在加载')
  await answer(['陈立'])
  expect(saysLoading()).toBe(false)
  filter.keyword = '周'
  await flushPromises()
  expect(saysLoading()).toBe(true)
  await answer(['周宁'])
  expect(saysLoading()).toBe(false)
})

test('an empty list tells whether there is nothing at all, or nothing that fits', async () => {
  const filter = reactive({ keyword: '', mine: false, states: [] as number[], month: '2026-12' })
  const view = defineComponent(() => {
    const list = usePagedList(async () => [], filter)
    return () => h(PagedList, { list, empty: '暂无客户' })
  })
  const page = await mountPage(view)
  const says = async (change: Partial<typeof filter>) => {
    Object.assign(filter, change)
    await flushPromises()
    return page.get('.van-empty').text()
  }
  const nothingFits = '暂无客户\n没有符合当前条件的内容'
  expect(await says({})).toBe('暂无客户')
  expect(await says({ month: '2026-11' })).toBe('暂无客户')
  expect(await says({ keyword: '周' })).toBe(nothingFits)
  expect(await says({ keyword: '', states: [2] })).toBe(nothingFits)
  expect(await says({ states: [], mine: true })).toBe(nothingFits)
  expect(await says({ mine: false })).toBe('暂无客户')
})

test.each(['id', 'clueNum'])(
  'a tap that was meant for a row opens no other that has just taken its place: %s',
  async rowKey => {
    vi.useFakeTimers({ toFake: ['setTimeout'] })
    let keys = [1, 2, 3]
    let list!: ReturnType<typeof usePagedList>
    const view = defineComponent(() => {
      list = usePagedList(async () => keys.map(key => ({ [rowKey]: key })))
      return () =>
        h(PagedList, { list, rowKey } as any, { default: ({ row }: any) => h('article', row[rowKey]) })
    })
    const page = await mountPage(view)
    const takesTaps = async (now: number[]) => {
      keys = now
      await list.refresh()
      await nextTick()
      return !page.find('.near-rows.moved').exists()
    }
    expect(await takesTaps([1, 2, 3, 4])).toBe(true)
    expect(await takesTaps([2, 3, 4])).toBe(false)
    await vi.advanceTimersByTimeAsync(300)
    expect(await takesTaps([2, 3, 4])).toBe(true)
  },
)
