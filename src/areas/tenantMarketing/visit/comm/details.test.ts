import { expect, test, vi } from 'vitest'
import { demoVisitIds, tenantVisitApi } from '@/api/tenantMarketing/crm'
import { visitStatuses } from '@/api/visits'
import { simulate } from '@/device/platform'
import { createPage, stackPages } from '@/runtime/stack'
import { mountPage, switchApps } from '@/testing/page'
import { allAnswered, loseAnswer, signInAs } from '@server/testing'
import { tenantCast } from '@server/tenantMarketing/cast'
import Details from './details.vue'

async function openVisit() {
  simulate({ position: { longitude: 120.15, latitude: 30.27 } })
  await signInAs(tenantCast.officer)
  const page = await mountPage(Details, { id: String(demoVisitIds.flat) })
  const summaries = () =>
    page.findAll('.row:has(textarea)').filter(one => one.text().includes('今日拜访总结'))
  /** On the page on top. */
  async function summary() {
    await vi.waitUntil(() => summaries().length === stackPages.length)
    return summaries().at(-1)!.get('textarea')
  }
  for (const choice of page.findAll('[role=radio]')) if (choice.text() === '否') await choice.trigger('click')
  return { page, summary }
}
const stored = () => tenantVisitApi.getVisitDetails({ id: demoVisitIds.flat })

test('a visit that was ended without an answer stays so when its summary is corrected after a look at another app', async () => {
  const { page, summary } = await openVisit()
  await (await summary()).setValue('看了三号楼')
  await page.shows('杭州市 西湖区')
  loseAnswer(new RegExp(tenantVisitApi.getVisitFinsh.path))
  await page.tap('拜访结束')
  await page.tap('确定')
  await page.shows('是否需要前往完善客户信息')
  await page.tap('否')
  await page.shows('网络超时')
  await switchApps()
  await page.shows('拜访详情（已完成）')
  await (await summary()).setValue('看了四号楼')
  await page.tap('保存')
  await page.shows('编辑成功')
  expect(await stored()).toMatchObject({
    status: visitStatuses.completed,
    visitedRemark: '看了四号楼',
  })
})

test.each([
  ['at first', false],
  ['after a call', true],
])(
  'a summary that its user puts back after a lost answer stays so over a look at another app: %s',
  async (_, calls) => {
    const { page, summary } = await openVisit()
    if (calls) await page.tap('呼叫')
    await allAnswered()
    const { visitedRemark: before } = await stored()
    await (await summary()).setValue('看了三号楼')
    loseAnswer(new RegExp(tenantVisitApi.getVisitEdit.path))
    await page.tap('保存')
    await page.shows('网络超时')
    await (await summary()).setValue(before)
    await switchApps()
    await page.tap('保存')
    await page.shows('编辑成功')
    expect((await stored()).visitedRemark).toBe(before)
  },
)

test.each([
  ['nothing was typed', '', false],
  ['something else was typed before', '看了二号楼', false],
  ['something else was sent before without an answer', '看了二号楼', true],
])(
  'what is saved on a second page of the same visit stays when the one below is saved, where %s',
  async (_, before, isSent) => {
    const { page, summary } = await openVisit()
    if (before) await (await summary()).setValue(before)
    if (isSent) {
      loseAnswer(new RegExp(tenantVisitApi.getVisitEdit.path))
      await page.tap('保存')
      await page.shows('网络超时')
    }
    stackPages.push(createPage(1, { ...page.page.route, meta: { view: Details } })) // such as by a notice
    await allAnswered()
    await (await summary()).setValue('看了三号楼')
    await page.tap('保存')
    await page.shows('编辑成功')
    await allAnswered()
    expect((await stored()).visitedRemark).toBe('看了三号楼')
    stackPages.pop()
    await allAnswered()
    expect((await summary()).element.value).toBe('看了三号楼')
    await page.tap('保存')
    await allAnswered()
    expect((await stored()).visitedRemark).toBe('看了三号楼')
  },
)
