import { flushPromises } from '@vue/test-utils'
import { h, ref } from 'vue'
import { mountPage } from '@/testing/page'

/** Photos as a record holds them. */
export const photosNamed = (...names: string[]) => names.map(fileName => ({ url: `/${fileName}`, fileName }))

export async function mountGrid(component: object, props: object) {
  const grid = ref<{ check(): boolean }>()
  const page = await mountPage({ render: () => h(component, { ...props, ref: grid }) })
  const add = async () => {
    await page.get('[aria-label=添加照片]').trigger('click')
    await flushPromises()
  }
  return { page, add, grid: grid.value! }
}
