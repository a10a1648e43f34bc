import { flushPromises } from '@vue/test-utils'
import { expect, test } from 'vitest'
import { defineComponent, h, reactive } from 'vue'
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
