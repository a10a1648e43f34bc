import { expect, test, vi } from 'vitest'
import { demoVisitIds, tenantVisitApi } from '@/api/tenantMarketing/crm'
import { visitStatuses } from '@/api/visits'
import { simulate } from '@/device/platform'
import { pressBack } from '@/runtime/stack'
import { mountPage, switchApps } from '@/testing/page'
import { allAnswered, intercept, loseAnswer, signInAs } from '@server/testing'
import { tenantCast } from '@server/tenantMarketing/cast'
import Details from './details.vue'

async function openVisit() {
  simulate({ position: { longitude: 120.15, latitude: 30.27 } })
  await signInAs(tenantCast.officer)
  const page = await mountPage(Details, { id: String(demoVisitIds.flat) })
  const summaries = () =>
    page.findAll('.row:has(textarea)').filter(one => one.text().includes('今日拜访总结'))
  const summary = async () => (await vi.waitUntil(() => summaries().at(-1))).get('textarea')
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

test('a summary that its user puts back after a lost answer stays so over a look at another app', async () => {
  const { page, summary } = await openVisit()
  const { visitedRemark: before } = await stored()
  await (await summary()).setValue('看了三号楼')
  loseAnswer(new RegExp(tenantVisitApi.getVisitEdit.path))
  await page.tap('保存')
  await page.shows('网络超时')
  await (await summary()).setValue(before)
  await switchApps()
  await page.tap('保存')
  await page.tap('确定') // the first save may be stored
  await page.shows('编辑成功')
  expect((await stored()).visitedRemark).toBe(before)
})

test('the place that the phone has found is reported with its user', async () => {
  const reported = vi.fn()
  intercept((url, { body }) => {
    if (url.includes('collectVisitRealAddress')) reported(JSON.parse(String(body)))
  })
  await openVisit()
  const { memberId: accountId } = tenantCast.officer
  await expect
    .poll(() => reported)
    .toHaveBeenCalledWith(expect.objectContaining({ accountId, addressType: 'endProvince' }))
})

test('a call saves what was typed before it, so that going back asks nothing', async () => {
  const { page, summary } = await openVisit()
  await (await summary()).setValue('看了三号楼')
  await page.tap('呼叫')
  await allAnswered()
  expect((await stored()).visitedRemark).toBe('看了三号楼')
  expect(pressBack()).toBe(false)
})
