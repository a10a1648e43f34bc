import { flushPromises, mount } from '@vue/test-utils'
import { expect, it, onTestFinished, vi } from 'vitest'
import { computed, defineComponent, h, ref, watch, type Component } from 'vue'
import { createPage, stackPages, type StackPage } from '@/runtime/stack'
import { mountPage } from '@/testing/page'
import App from './App.vue'

it('loads anew where a page that an error has left half drawn would stay over all others', async () => {
  const reload = vi.spyOn(location, 'reload').mockReturnValue()
  const names = ref<unknown[]>([])
  const Names = defineComponent({
    props: { names: { type: Array, required: true } },
    setup(props) {
      const short = computed(() => props.names.map(name => (name as string).trim()))
      watch([short], () => {})
      return () => h('p', short.value.join())
    },
  })
  const Row = defineComponent(() => () => h('p'))
  const broken = () => [h(Names, { names: names.value }), ...names.value.map(() => h(Row))]
  const open = (view: Component) =>
    stackPages.push(createPage(0, { path: '/', query: {}, meta: { view } } as unknown as StackPage['route']))

  ;(await mountPage(() => null)).unmount() // the last test's page would open what is opened here, too
  const app = mount(App, { attachTo: document.body, global: { config: { errorHandler: () => {} } } })
  onTestFinished(() => app.unmount())
  open(Row)
  open(defineComponent(() => broken))
  await flushPromises()
  names.value = ['恒远', null]
  await flushPromises()
  expect(reload).not.toHaveBeenCalled()
  stackPages.pop()
  await flushPromises()
  expect(reload).toHaveBeenCalledTimes(1)
})
