import { flushPromises } from '@vue/test-utils'
import { expect, test, vi } from 'vitest'
import { defineComponent, type Component } from 'vue'
import { useSubmit } from '@/kit/form/useSubmit'
import { usePagedList } from '@/kit/list/usePagedList'
import { createPage, pressBack, stackPages } from '@/runtime/stack'
import { mountPage } from '@/testing/page'
import { refreshOrdersOnShow, spareListOnBack } from './orderListRefresh'

const pageWith = (setup: () => unknown) => defineComponent(() => (setup(), () => null))

let submit: ReturnType<typeof useSubmit>['submit']
const detail = pageWith(() => {
  spareListOnBack()
  submit = useSubmit().submit
})
const other = pageWith(() => {})

const open = (view: Component) =>
  stackPages.push(createPage(stackPages.length, { ...stackPages[0].route, meta: { view } }))
const steps = {
  detail: () => open(detail),
  other: () => open(other),
  send: () => submit({ send: async () => {} }),
  back: () => (pressBack(), stackPages.pop()),
}

async function mountList() {
  const ask = vi.fn(async () => [{ id: 1 }])
  await mountPage(pageWith(() => refreshOrdersOnShow(usePagedList(ask, {}, { loadsOnce: true }))))
  await flushPromises()
  return ask.mockClear()
}
async function walk(way: string) {
  for (const step of way.split(' ')) {
    await steps[step as keyof typeof steps]()
    await flushPromises()
  }
}

test.each([
  ['detail back', 0],
  ['detail back other back', 1],
  ['detail send back', 1],
  ['detail send other back back', 1],
  ['detail other back back', 1],
  ['other detail back back', 1],
])('after "%s" the list has loaded %i times', async (way, loads) => {
  const ask = await mountList()
  await walk(way)
  expect(ask).toHaveBeenCalledTimes(loads)
})
