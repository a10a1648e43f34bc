import { expect, test, vi } from 'vitest'
import { demoVisitIds, tenantVisitApi } from '@/api/tenantMarketing/crm'
import { visitStatuses } from '@/api/visits'
import { simulate } from '@/device/platform'
import { mountPage, switchApps } from '@/testing/page'
import { loseAnswer, signInAs } from '@server/testing'
import { tenantCast } from '@server/tenantMarketing/cast'
import Details from './details.vue'

test('a visit that was ended without an answer stays so when its summary is corrected after a look at another app', async () => {
  simulate({ position: { longitude: 120.15, latitude: 30.27 } })
  await signInAs(tenantCast.officer)
  const page = await mountPage(Details, { id: String(demoVisitIds.flat) })
  const summary = () =>
    vi.waitUntil(() => page.findAll('.row:has(textarea)').find(one => one.text().includes('今日拜访总结')))
  await (await summary())!.get('textarea').setValue('看了三号楼')
  for (const choice of page.findAll('[role=radio]')) if (choice.text() === '否') await choice.trigger('click')
  await page.shows('杭州市 西湖区')
  loseAnswer(new RegExp(tenantVisitApi.getVisitFinsh.path))
  await page.tap('拜访结束')
  await page.tap('确定')
  await page.shows('是否需要前往完善客户信息')
  await page.tap('否')
  await page.shows('网络超时')
  await switchApps()
  await page.shows('拜访详情（已完成）')
  await (await summary())!.get('textarea').setValue('看了四号楼')
  await page.tap('保存')
  await page.shows('编辑成功')
  expect(await tenantVisitApi.getVisitDetails({ id: demoVisitIds.flat })).toMatchObject({
    status: visitStatuses.completed,
    visitedRemark: '看了四号楼',
  })
})
