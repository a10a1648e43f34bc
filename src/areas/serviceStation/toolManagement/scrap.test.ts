import { flushPromises } from '@vue/test-utils'
import { expect, test, vi } from 'vitest'
import { createScrapOrder, getScrapOrdersMe } from '@/api/toolManagement/orders'
import { mountPage, testRouter } from '@/testing/page'
import { cast } from '@server/core/cast'
import { demoPhoto } from '@server/core/files'
import { materials } from '@server/serviceStation/stock'
import { takeIn } from '@server/serviceStation/toolManagement/warehouse'
import { person, signInAs } from '@server/testing'
import ScrapDetail from './common/scrap/detail.vue'
import ScrapForm from './common/scrap/new.vue'

test('a stored draft without a reason leads to its form, which keeps the rest and takes its place', async () => {
  await signInAs(cast.engineer)
  const { materialNo } = materials.only({ materialName: '扭矩扳手' })
  const { instanceNo } = takeIn(person(cast.engineer).member.workNo, materialNo)!
  const attachments = [{ attachUrlList: [demoPhoto('现场')] }]
  const form = { stationId: '', instanceNo, usedDuration: '', scrapReason: '', attachments }
  await createScrapOrder({ ...form, scrapType: 'DAMAGE_SCRAP' })
  const stored = async () => {
    const { list } = await getScrapOrdersMe({ pageNum: 1, pageSize: 20 })
    return list.filter(one => one.instanceNo === instanceNo)
  }
  const [draft] = await stored()
  const submit = async (page: Awaited<ReturnType<typeof mountPage>>) => {
    await page
      .findAll('button')
      .find(one => one.text() === '提交')!
      .trigger('click')
    await flushPromises()
  }

  await submit(await mountPage(ScrapDetail, { type: 'me', data: JSON.stringify(draft) }))
  await vi.waitFor(() => expect(testRouter.currentRoute.value.path).toMatch(/scrap\/new$/))
  const page = await mountPage(ScrapForm, testRouter.currentRoute.value.query as Record<string, string>)
  expect(page.text()).toContain('0年0月')
  await page.get('textarea').setValue('手柄断裂')
  await submit(page)
  await vi.waitFor(async () =>
    expect(await stored()).toMatchObject([
      {
        status: 'IN_REVIEW',
        scrapReason: '手柄断裂',
        scrapType: 'DAMAGE_SCRAP',
        attachments: draft.attachments,
      },
      { id: draft.id, status: 'ABANDONED' },
    ]),
  )
})
