import { expect, test } from 'vitest'
import { queryCarList } from '@/api/marketing/quotation'
import { cast } from '@server/core/cast'
import { intercept, signInAs } from '@server/testing'
import { endApp, mountPage } from '@/testing/page'
import ModelOffer from './components/ModelOffer.vue'
import Personal from './personal.vue'
import VehicleModel from './vehicleModel.vue'

test('the price that shows is sent, and an answer without a verdict allows nothing', async () => {
  await signInAs(cast.salesperson)
  const page = await mountPage(VehicleModel)
  let sent: unknown
  intercept((url, { body }) => {
    if (!url.includes('judgeCarOffer')) return
    sent = JSON.parse(body as string)
    return Response.json({})
  })
  const price = page.get<HTMLInputElement>('[placeholder=请输入期望价格]')
  await price.setValue('12.5.9')
  await page.get('.action-bar button').trigger('click')

  await page.shows('网络超时')
  expect(sent).toEqual({ offer: Number(price.element.value) })
  expect(page.text()).not.toContain('准许销售')
})

test('nobody changes the price while it is judged', async () => {
  await signInAs(cast.salesperson)
  const page = await mountPage(VehicleModel)
  let answer!: (response: Response) => void
  intercept(url => (url.includes('judgeCarOffer') ? new Promise(resolve => (answer = resolve)) : undefined))
  await page.get('[placeholder=请输入期望价格]').setValue('990000')
  await page.get('.action-bar button').trigger('click')
  await expect.poll(() => page.find('[role=progressbar]').exists()).toBe(true)
  answer(Response.json({ offerJudge: 1 }))
  await page.shows('准许销售')
})

test('the model and its new price are there again after the phone has ended the app', async () => {
  await signInAs(cast.salesperson)
  const [, chosen] = await queryCarList()
  const open = () => mountPage(Personal)
  const offer = (page: Awaited<ReturnType<typeof open>>) =>
    page.get<HTMLInputElement>('[placeholder=请输入修改价格]')
  const page = await open()
  page.getComponent(ModelOffer).vm.$emit('update:modelValue', chosen)
  await page.tap('修改个人报价')
  await offer(page).setValue('420000')
  await endApp()
  const again = await open()
  await again.shows(chosen.carName)
  await again.tap('修改个人报价')
  expect(offer(again).element.value).toBe('420,000')
})
