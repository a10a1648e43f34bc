import { expect, test } from 'vitest'
import { taskStatus, visitResults } from '@/api/serviceStation/visitPlan'
import { simulate } from '@/device/platform'
import DictRow from '@/kit/form/DictRow.vue'
import PhotoGrid from '@/kit/media/PhotoGrid.vue'
import { endApp, lookElsewhere, mountPage } from '@/testing/page'
import { cast } from '@server/core/cast'
import { demoPhoto } from '@server/core/files'
import { visitTasks } from '@server/serviceStation/myVisit'
import { intercept, loseAnswer, signInAs } from '@server/testing'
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

test('a visit that was ended without an answer can still be corrected after a look at another page', async () => {
  const { id, page } = await loseEnd()
  for (const [content, outcome] of [
    ['想换车', '操作失败'],
    ['想换两台车', '操作成功'],
  ]) {
    await page.get('textarea').setValue(content)
    await lookElsewhere()
    await page.tap('结束拜访')
    await page.shows(outcome)
  }
  expect(visitTasks.get(id)!.end).toMatchObject({ content: '想换两台车' })
})

test.each([
  ['was corrected before the phone ended the app can still be sent', '想换两台车', '拜访中'],
  ['was left as it was shows as stored', '想换车', '已结束'],
])('an end without an answer that %s', async (_, content, state) => {
  const { id, page } = await loseEnd()
  await page.get('textarea').setValue('想换车')
  await page.tap('结束拜访')
  await page.shows('操作失败')
  await page.get('textarea').setValue(content)
  await endApp()
  const again = await mountPage(Detail, { id: String(id) })
  await again.shows(state)
  if (state === '拜访中') await again.tap('结束拜访')
  await again.shows('已结束')
  expect(visitTasks.get(id)!.end).toMatchObject({ content })
})

test('a visit that was ended on another phone meanwhile shows so to whoever corrects its end', async () => {
  const { id, page } = await loseEnd()
  await page.get('textarea').setValue('想换车')
  await page.tap('结束拜访')
  await page.shows('操作失败')
  visitTasks.update(id, { end: { ...visitTasks.get(id)!.end!, content: '另一部手机' } })
  await page.get('textarea').setValue('想换两台车')
  await page.tap('结束拜访')
  await page.shows('另一部手机')
})

test('the correction of an end whose answer got lost outlasts a server that fails', async () => {
  const { id, page } = await loseEnd()
  await page.get('textarea').setValue('想换车')
  await page.tap('结束拜访')
  await page.shows('操作失败')
  intercept(url =>
    /endVisit/.test(url) ? Response.json({ message: '系统繁忙' }, { status: 500 }) : undefined,
  )
  await page.get('textarea').setValue('想换两台车')
  await page.tap('结束拜访')
  await page.shows('系统繁忙')
  intercept(() => undefined)
  await page.tap('结束拜访')
  await page.shows('操作成功')
  expect(visitTasks.get(id)!.end).toMatchObject({ content: '想换两台车' })
})
