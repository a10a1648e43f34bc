import { delay, mapValues } from 'es-toolkit'
import { expect, test } from 'vitest'
import { TimePicker } from 'vant'
import {
  getCompensateCardList,
  makeUpStatus,
  momentOf,
  submitCompensateCard,
  type CompensateCardRecord,
} from '@/api/serviceStation/employeeManage'
import { t } from '@/locale'
import { pressBack } from '@/runtime/stack'
import { endApp, mountPage, switchApps, testRouter } from '@/testing/page'
import { cast } from '@server/core/cast'
import { matters } from '@server/serviceStation/employeeManage/records'
import { allAnswered, decideApproval, intercept, loseAnswer, refused, signInAs } from '@server/testing'
import workMatterDetail from '@/areas/serviceStation/employeeManage/workMatter/workMatterDetail.vue'
import { chosenSpot } from './chosenSpot'
import makeUpCard from './makeUpCard.vue'

const found = async () => (await getCompensateCardList({ pageNum: 1, pageSize: 50 })).list
const refusedOne = async () => (await found()).find(one => one.status === makeUpStatus.rejected)!

test.each([
  ['2026-12-16', '05:00:00', '2026-12-16'],
  ['2026-12-16', '04:59:59', '2026-12-17'],
  ['2026-12-16 22:00:00', '01:30:00', '2026-12-17'],
  ['2026-12-16 02:00:00', '01:50:00', '2026-12-16'],
  ['2026-12-16 02:00:00', '08:00:00', '2026-12-16'],
])('what began on %s and was clocked at %s was clocked on %s', (start, time, day) =>
  expect(momentOf(start, time)).toBe(`${day} ${time}`),
)

test('a matter of the small hours is made up on its own day, in the district of the place just chosen', async () => {
  await signInAs(cast.engineer)
  const former = await refusedOne()
  const { id, signUpType: type, signUpConfigId, busiId, compensateDate: date } = former
  matters.update(Number(busiId), { planStartTime: `${date} 02:00:00` })
  const query = {
    id: String(id),
    type: type!,
    signUpConfigId: String(signUpConfigId),
    busiId: String(busiId),
    date,
  }
  const page = await mountPage(makeUpCard, query)
  await page.shows('11:45:00')
  await page.shows('审批驳回') // the refusal, with its reason
  await page.get('[aria-label^=补卡时间]').trigger('click')
  expect(page.getComponent(TimePicker).props('modelValue')).toEqual(['11', '45', '00'])
  await page.getComponent(TimePicker).vm.$emit('update:modelValue', ['02', '10', '00'])
  await page.tap('确定')
  intercept(url => (url.includes('regeo') ? delay(50) : undefined))
  chosenSpot.set({ address: '环城西路20号', longitude: 120.15, latitude: 30.27 })
  await switchApps()
  await page.tap('提交')
  await expect
    .poll(async () => (await found()).find(one => one.id === id))
    .toMatchObject({ status: makeUpStatus.waiting, clockTime: `${date} 02:10:00`, city: '330106' })
})

/** Opens the application that was refused, where its user writes another reason. */
async function correct({
  id,
  signUpConfigId,
  busiId,
  signUpType,
  compensateDate: date,
}: CompensateCardRecord) {
  const query = { ...mapValues({ id, signUpConfigId, busiId }, String), type: signUpType!, date }
  const page = await mountPage(makeUpCard, query)
  await page.shows('操作记录')
  return { page, explain: (reason: string) => page.findAll('textarea').at(-1)!.setValue(reason) }
}

test.each([
  ['a look at another app', false],
  ['a restart', true],
])('an application that was sent without an answer shows as it is stored after %s', async (_, restarts) => {
  await signInAs(cast.engineer)
  const refused = await refusedOne()
  const before = await correct(refused)
  loseAnswer(new RegExp(submitCompensateCard.path))
  await before.explain('厂区没有信号')
  await before.page.tap('提交')
  await allAnswered()
  await (restarts ? endApp() : switchApps())
  const { page } = restarts ? await correct(refused) : before
  await page.shows(t('record.ended'))
  expect(page.findAll('textarea').at(-1)!.element.value).toBe('厂区没有信号')
})

test('an application that was refused again before its user heard of it is submitted again once he reads that after a restart', async () => {
  await signInAs(cast.engineer)
  const refused = await refusedOne()
  const { page, explain } = await correct(refused)
  loseAnswer(new RegExp(submitCompensateCard.path))
  await explain('厂区没有信号')
  await page.tap('提交')
  await allAnswered()
  decideApproval('补卡申请', 'reject', { comment: '请写明地点' })
  await endApp()
  const { page: again } = await correct(refused)
  await again.shows('请写明地点')
  await again.tap('提交')
  await again.shows('提交成功')
  expect((await found()).find(one => one.id === refused.id)!.status).toBe(makeUpStatus.waiting)
})

test('whoever corrects an application that he has sent again from another phone reads that it is over', async () => {
  await signInAs(cast.engineer)
  const refused = await refusedOne()
  const { page, explain } = await correct(refused)
  await explain('厂区没有信号')
  await submitCompensateCard({ ...refused, area: refused.city })
  await page.tap('提交')
  await page.shows('已提交或已结束')
  pressBack()
  await expect.poll(() => testRouter.currentRoute.value.path).toBe('/serviceStation/employeeManage/index')
})

test('an application that fails to load offers another try, which keeps the place just chosen', async () => {
  await signInAs(cast.engineer)
  const [{ id }] = (await getCompensateCardList({ pageNum: 1, pageSize: 50 })).list
  let isDown = true
  intercept(url => {
    if (isDown && url.includes('compensate/detail')) throw new TypeError('Failed to fetch')
  })
  chosenSpot.set({ address: '环城西路20号', longitude: 120.15, latitude: 30.27 })
  const page = await mountPage(makeUpCard, { id: String(id) })
  await page.shows('重试')
  expect(page.text()).not.toContain('提交')
  isDown = false
  await page.tap('重试')
  await page.shows('提交')
  await page.shows('环城西路20号')
})

test('a step whose make-up clock-in is in approval takes no second one', async () => {
  await signInAs(cast.engineer)
  const { list } = await getCompensateCardList({ pageNum: 1, pageSize: 50 })
  const { id, city: area, ...clock } = list.find(one => one.status === makeUpStatus.rejected)!
  await submitCompensateCard({ ...clock, id, area })
  await refused(submitCompensateCard({ ...clock, area }), '该次打卡已有补卡申请在审批中')
})

test('work of an earlier day without a summary says that it takes none any more', async () => {
  const { id: memberId } = await signInAs(cast.engineer)
  const { id } = matters.find(one => one.memberId === memberId)!
  matters.update(id, { workSummary: '' })
  await (await mountPage(workMatterDetail, { id: String(id) })).shows('工作小结只能在当天填写')
})

test('office work, which has no clock-ins, offers none to make up', async () => {
  const { id: memberId } = await signInAs(cast.engineer)
  const { id } = matters.find(one => one.memberId === memberId && one.clocks.length < 4)!
  const offers = async () => {
    const page = await mountPage(workMatterDetail, { id: String(id) })
    await page.shows('工作小结')
    return page.text().includes('补卡')
  }
  expect(await offers()).toBe(true)
  matters.update(id, { typeName: 'INTERNAL_AFFAIRS' })
  expect(await offers()).toBe(false)
})

test('an application is there again when the album or the map has ended the app', async () => {
  await signInAs(cast.engineer)
  const open = async () => {
    const query = { type: 'CALENDAR', date: '2026-12-16', signUpConfigId: '1', busiId: '7' }
    const page = await mountPage(makeUpCard, query)
    return { page, reason: page.findAll('textarea').at(-1)! }
  }
  await (await open()).reason.setValue('厂区没有信号')
  await endApp()
  chosenSpot.set({ address: '环城西路20号', longitude: 120.15, latitude: 30.27 })
  const { page, reason } = await open()
  expect(reason.element.value).toBe('厂区没有信号')
  expect(page.html()).toContain('环城西路20号')
})

test('going back asks before it drops an application that has been begun', async () => {
  await signInAs(cast.engineer)
  const query = { type: 'CALENDAR', date: '2026-12-16', signUpConfigId: '1', busiId: '7' }
  const page = await mountPage(makeUpCard, query)
  await page.findAll('textarea').at(-1)!.setValue('厂区没有信号')
  pressBack()
  await page.shows('有未保存的数据')
  expect(testRouter.currentRoute.value.path).toBe('/')
  await page.tap('确定')
  await expect.poll(() => testRouter.currentRoute.value.path).toBe('/serviceStation/employeeManage/index')
})
