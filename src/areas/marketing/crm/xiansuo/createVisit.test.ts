import { flushPromises } from '@vue/test-utils'
import { expect, test } from 'vitest'
import { clueNewList } from '@/api/marketing/regionalLeadPool'
import { salesVisitApi } from '@/api/marketing/visits'
import DateRow from '@/kit/form/DateRow.vue'
import { mountPage } from '@/testing/page'
import { cast } from '@server/core/cast'
import { signInAs } from '@server/testing'
import CreateVisit from './createVisit.vue'

test('a form that has changed since its visit was made makes another one', async () => {
  await signInAs(cast.salesperson)
  const [lead] = (await clueNewList({ clueStatus: 10, pageNum: 1, pageSize: 1 })).list
  const { clueNum, clueName, cluePhone } = lead
  const page = await mountPage(CreateVisit, { clueNum, clueName, cluePhone })
  const made = async () =>
    (await salesVisitApi.visitList({ nameOrPhone: clueName, pageNum: 1, pageSize: 9 })).data.total
  const before = await made()
  async function save(content: string) {
    page.findComponent(DateRow).vm.$emit('update:modelValue', '2099-01-01 09:00:00')
    await page.find('textarea').setValue(content)
    await page
      .findAll('button')
      .find(one => one.text() === '保存')!
      .trigger('click')
    await flushPromises()
  }
  for (const [content, count] of [
    ['介绍车型', 1],
    ['介绍车型', 1],
    ['签订合同', 2],
  ] as const) {
    await save(content)
    await expect.poll(made).toBe(before + count)
  }
})
