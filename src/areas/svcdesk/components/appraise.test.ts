import { flushPromises } from '@vue/test-utils'
import { beforeEach, expect, it } from 'vitest'
import { h, ref } from 'vue'
import { submitRaise } from '@/api/svcdesk/appraisals'
import { shownToast } from '@/runtime/feedback'
import { mountPage } from '@/testing/page'
import { evaluations } from '@server/svcdesk/appraisals'
import { cast } from '@server/core/cast'
import { http, intercept, refused, signInAs } from '@server/testing'
import Appraise from './appraise.vue'

beforeEach(async () => {
  await signInAs(cast.salesperson)
})

async function mountBlock(visitNode: number) {
  const block = ref<InstanceType<typeof Appraise>>()
  const visitInfo = {
    visitNo: 'V1',
    deviceList: [{ deviceCode: 'K1' }, { deviceCode: 'K2' }],
    custName: '陈立',
  }
  const events: string[] = []
  const page = await mountPage({
    render: () =>
      h(Appraise, {
        ref: block,
        visitNode,
        visitInfo,
        onOkSatisfy: () => events.push('okSatisfy'),
        onUnSatisfy: () => events.push('unSatisfy'),
      }),
  })
  await flushPromises()
  const tap = (text: string, nth = 0) =>
    page
      .findAll('button')
      .filter(one => one.text() === text)
      .at(nth)!
      .trigger('click')
  return { page, events, tap, submit: () => block.value!.submit() }
}

it('sends what the customer thinks, once everything is rated', async () => {
  const { page, events, tap, submit } = await mountBlock(10)
  await tap('不满意')
  await tap('响应慢')
  await tap('满意')
  await tap('专业细致')
  await tap('不满意', 1)
  expect(events).toEqual(['unSatisfy', 'okSatisfy'])
  expect(await submit()).toBe(false)
  expect(shownToast.value?.message).toBe('请完成所有项目的评价')

  await page.get('[aria-label="3星"]').trigger('click')
  expect(page.text()).toContain('一般')
  expect(await submit()).toBe(true)
  expect(evaluations.all()).toMatchObject([
    {
      busiNo: 'V1',
      busiType: 'korvel-ad-synergy10',
      vin: 'K1',
      vinList: ['K1', 'K2'],
      evaluationValue: '7',
      labelList: [{ labelName: '专业细致', labelType: 1 }],
      itemList: [{ evaluationValue: '3' }, { evaluationValue: '6' }],
    },
  ])
  const unrated = submitRaise({ ...evaluations.all()[0], evaluationValue: '0' })
  await refused(unrated, '请完成所有项目的评价')
})

it('asks for stars after sixty days, and says when the answer is lost', async () => {
  const { page, submit } = await mountBlock(60)
  await page.get('[aria-label="3星"]').trigger('click')
  expect(page.text()).toContain('响应慢')
  intercept(() => Response.json({ code: 500, message: '评价服务暂停' }, { status: 500 }))
  expect(await submit()).toBe(false)
  expect(shownToast.value?.message).toBe('评价服务暂停')
})

it('takes no evaluation before it knows in which form', async () => {
  let answer = () => {}
  intercept((url, call) => {
    if (url.includes('Config')) return new Promise(resolve => (answer = () => resolve(http(url, call))))
  })
  const { page } = await mountBlock(60)
  expect(page.findAll('[role=radio]')).toHaveLength(0)
  answer()
  await expect.poll(() => page.find('[aria-label="3星"]').exists()).toBe(true)
})
