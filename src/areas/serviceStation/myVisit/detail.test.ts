import { expect, test } from 'vitest'
import { taskStatus, visitResults } from '@/api/serviceStation/visitPlan'
import { simulate } from '@/device/platform'
import DictRow from '@/kit/form/DictRow.vue'
import PhotoGrid from '@/kit/media/PhotoGrid.vue'
import { endApp, mountPage } from '@/testing/page'
import { cast } from '@server/core/cast'
import { demoPhoto } from '@server/core/files'
import { visitTasks } from '@server/serviceStation/myVisit'
import { leaveNull, loseAnswer, signInAs } from '@server/testing'
import Detail from './detail.vue'

const mine = () =>
  visitTasks.find(one => one.memberId === cast.serviceAdvisor.memberId && one.status === taskStatus.saved)!

test('a departure by mistake is taken back before it is sent, since the visit could no longer be cancelled', async () => {
  await signInAs(cast.serviceAdvisor)
  simulate({ position: { longitude: 120, latitude: 30 } })
  const { id, visitPlanDetail } = mine()
  const page = await mountPage(Detail, { id: String(id) })
  await page.tap('出发')
  expect(page.text()).toContain(`确定出发拜访${visitPlanDetail.visitTeamName}吗`)
  await page.tap('再想想')
  expect(visitTasks.get(id)!.status).toBe(taskStatus.saved)
})

test('a visit whose plan the server leaves out can begin', async () => {
  leaveNull('visitPlanDetail')
  await signInAs(cast.serviceAdvisor)
  const page = await mountPage(Detail, { id: String(mine().id) })
  await expect.poll(() => page.texts('button')).toContain('出发')
})

test('a visit has begun when its visitor first said so, though the answer got lost and he has moved since', async () => {
  await signInAs(cast.serviceAdvisor)
  const { id } = mine()
  const page = await mountPage(Detail, { id: String(id) })
  loseAnswer(/goVisit/)
  const depart = async (longitude: number, outcome: string) => {
    simulate({ position: { longitude, latitude: 30 } })
    await page.tap('出发')
    await page.tap('确定')
    await page.shows(outcome)
    return visitTasks.get(id)!.start
  }
  const start = await depart(120, '操作失败')
  expect(start).toBeTruthy()
  expect(await depart(121, '操作成功')).toEqual(start)
})

test('of a result that lacks its type and its text, each is marked in its turn', async () => {
  await signInAs(cast.serviceAdvisor)
  const { id } = mine()
  visitTasks.update(id, { status: taskStatus.visiting })
  const page = await mountPage(Detail, { id: String(id) })
  const marked = async () => (await page.tap('结束拜访'), page.texts('[data-wrong] .label'))
  expect(await marked()).toEqual(['结果类型'])
  page.getComponent(DictRow).vm.$emit('update:modelValue', visitResults.demand)
  expect(await marked()).toEqual(['拜访结果'])
})

/** A visit whose result needs only its text, and whose end gets no answer. */
async function loseEnd() {
  await signInAs(cast.serviceAdvisor)
  simulate({ position: { longitude: 120, latitude: 30 } })
  const { id } = mine()
  visitTasks.update(id, { status: taskStatus.visiting })
  const page = await mountPage(Detail, { id: String(id) })
  page.getComponent(DictRow).vm.$emit('update:modelValue', visitResults.demand)
  page
    .getComponent(PhotoGrid)
    .props('photos')!
    .push({ url: demoPhoto('拜访') })
  loseAnswer(/endVisit/)
  return { id, page }
}

test('an end without an answer shows as it is stored once the phone has ended the app', async () => {
  const { id, page } = await loseEnd()
  await page.get('textarea').setValue('想换车')
  await page.tap('结束拜访')
  await page.shows('操作失败')
  await endApp()
  const again = await mountPage(Detail, { id: String(id) })
  await again.shows('已结束')
  await again.shows('想换车')
})
