import { flushPromises } from '@vue/test-utils'
import { expect, test, vi } from 'vitest'
import { h, reactive, type Component } from 'vue'
import type { Company } from '@/api/marketing/companies'
import { shownToast } from '@/runtime/feedback'
import ComboBox from '@/kit/form/ComboBox.vue'
import { mountPage } from '@/testing/page'
import ComboxSearch from './comboxSearch.vue'

const company = (name: string): Company => ({ name, creditNo: 'c', eid: 'e', regNo: 'r' })

/** The box on a page that keeps the record. The test answers the company register's requests. */
async function mountBox(record: Record<string, unknown> = {}) {
  vi.useFakeTimers()
  const query = reactive<Record<string, unknown>>(record)
  const asked: { keyword: string; answer: (names: string[]) => void; fail: (error: object) => void }[] = []
  const register = ({ keyword }: { keyword: string }) =>
    new Promise((resolve, fail) =>
      asked.push({ keyword, answer: names => resolve({ data: { items: names.map(company) } }), fail }),
    )
  const page = await mountPage({
    render: () =>
      h(ComboxSearch, {
        query,
        operations: { queryCompanyList: register, queryRecommendCompanyList: register } as any,
      }),
  })
  const type = async (text: string) => {
    await page.get('input').trigger('focus')
    await page.get('input').setValue(text)
    await vi.advanceTimersByTimeAsync(300)
  }
  const offered = () => page.texts('li')
  return { page, query, asked, type, offered }
}

test('finds companies from the third character on, and only for the last text', async () => {
  const { page, asked, type, offered } = await mountBox()
  await type('')
  expect(offered()).toEqual([])
  await type('恒远')
  expect(asked).toEqual([])
  expect(offered()).toEqual(['请至少输入3个字'])
  await type('恒远物')
  expect(offered()).toEqual(['正在加载...'])
  await type('恒远物流')
  asked[1].answer(['恒远物流有限公司'])
  await flushPromises()
  asked[0].answer(['恒远物资有限公司'])
  await flushPromises()
  expect(offered()).toEqual(['恒远物流有限公司'])

  await type('恒远物流有')
  expect(offered()).toEqual(['恒远物流有限公司'])
  await type('恒远物流有方')
  expect(offered()).toEqual(['正在加载...'])
  asked[3].fail({})
  await flushPromises()
  expect(shownToast.value?.message).toBe('获取公司列表报错')
  expect(offered()).toEqual(['加载失败'])
  await page.get('input').trigger('blur')
  await page.get('input').trigger('focus')
  await vi.advanceTimersByTimeAsync(300)
  expect(asked[4].keyword).toBe('恒远物流有方')
  asked[4].answer([])
  await flushPromises()
  expect(offered()).toEqual(['无匹配项'])
})

test('writes the company into the record, which then stays until it is cleared', async () => {
  const { page, query, asked, type } = await mountBox({ loginType: 1 })
  await type('恒远物流')
  asked[0].answer(['恒远物流有限公司'])
  await flushPromises()
  await page.get('li').trigger('click')
  expect(query).toEqual({ loginType: 1, invoiceName: '恒远物流有限公司', taxNo: 'c', eid: 'e', regNo: 'r' })
  expect(page.get('input').element.readOnly).toBe(true)

  await page.get('button').trigger('click')
  expect(query).toEqual({ loginType: 1, invoiceName: '', taxNo: '', eid: '', regNo: '' })
})

test('a list that the page has opened closes by a tap elsewhere', async () => {
  const { page, offered } = await mountBox({ invoiceName: '恒远' })
  const box = page.getComponent(ComboBox as Component).vm as unknown as { expand(): void }
  box.expand()
  await flushPromises()
  await page.get('li').trigger('pointerdown')
  expect(offered()).toEqual(['请至少输入3个字'])
  document.body.dispatchEvent(new Event('pointerdown', { bubbles: true }))
  await flushPromises()
  expect(offered()).toEqual([])
})
