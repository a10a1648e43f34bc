import { flushPromises } from '@vue/test-utils'
import { expect, it } from 'vitest'
import { defineComponent, h } from 'vue'
import { mountPage } from '@/testing/page'
import PavikNav from './pavik-nav.vue'
import { useRecord } from './useRecord'

it('says that the page lacks something until another try has brought it', async () => {
  const answers = [() => Promise.reject(new Error()), async () => '3 辆']
  const page = await mountPage(
    defineComponent(() => {
      const count = useRecord(() => answers.shift()!(), { failed: false })
      return () => h('main', [h(PavikNav, { title: '车辆' }), count.data])
    }),
  )
  await flushPromises()
  expect(page.text()).toBe('车辆部分内容未能加载重试')
  await page.tap('重试')
  await flushPromises()
  expect(page.text()).toBe('车辆3 辆')
})
