import { expect, test } from 'vitest'
import { h, reactive } from 'vue'
import type { Transport } from '@/api/customerBook'
import { shownToast } from '@/runtime/feedback'
import { mountPage } from '@/testing/page'
import { firstWrong } from '@/utils/checks'
import cardTransportCapacity from './cardTransportCapacity.vue'
import { defaultTransport } from '@/features/customerBook/customerForm'
import { transportChecks } from './transportCheck'

const station: Partial<Transport> = { haveStation: 1, meetRequire: 1, stationCount: 2, chargingGunCount: 8 }
const plan = (length: number): Partial<Transport> => ({
  haveStation: 0,
  haveStationPlan: 1,
  haveStationPlanDetail: '建'.repeat(length),
})

test.each<[Partial<Transport>, string | undefined]>([
  [{}, undefined],
  [{ transportScale: '30' }, '请输入单程路线距离'],
  [{ transportDesc: '缺口十台' }, '请输入运力规模'],
  [{ transportScale: '30', onewayMileage: '120' }, '请输入客户运力规模及缺口详情描述'],
  [{ haveStation: 1 }, '请选择是否满足场景需求'],
  [station, undefined],
  [{ ...station, stationCount: '' }, '请输入充换电站数量'],
  [{ ...station, chargingGunCount: '' }, '请输入充电枪数量'],
  [{ ...station, meetRequire: 0 }, '请输入下一步计划'],
  [{ haveStation: 0 }, '请选择是否有建站计划'],
  [{ haveStation: 0, haveStationPlan: 0 }, undefined],
  [plan(49), '请输入客户近期建充换电站计划描述（不少于50个字）'],
  [plan(50), undefined],
])('asks for what %j lacks: %s', (record, text) => {
  expect(firstWrong(transportChecks({ ...defaultTransport(), ...record }))).toBe(text)
})

async function mountCard(props: object = {}, transport: Partial<Transport> = { haveStation: 1 }) {
  const params = reactive({ transport: { ...defaultTransport(), ...transport }, status: 1 })
  let card: any
  const page = await mountPage({
    render: () => h(cardTransportCapacity, { ref: one => (card = one), params, ...props }),
  })
  return { page, params, validate: () => card.validate() as boolean }
}

test('checks a stored record only once it is changed, and that of a visit always', async () => {
  const storedTransport = () => ({ ...defaultTransport(), haveStation: 1 })
  const { page, validate } = await mountCard({ storedTransport })
  expect(validate()).toBe(true)
  await page.choice('否').trigger('click')
  expect(validate()).toBe(false)
  expect(shownToast.value?.message).toBe('请选择是否有建站计划')
  expect((await mountCard({ fromType: 'visit' })).validate()).toBe(false)
})

test('drops the answers that another one makes meaningless', async () => {
  const { page, params } = await mountCard({}, { ...station, meetRequire: 0, nextPlan: '再建一座' })
  const answer = (text: string, place: number) => {
    const found = page.findAll('[role=radio]').filter(one => one.text() === text)
    return found[place].trigger('click')
  }
  await answer('是', 1)
  expect(params.transport).toMatchObject({ meetRequire: 1, nextPlan: '' })
  await answer('否', 0)
  expect(params.transport).toMatchObject({ haveStation: 0, meetRequire: -1, haveStationPlan: -1 })
})

test.each([
  [{ inPool: true }, true],
  [{ fromType: 'visit', isOverTime: true }, true],
  [{}, false],
])('with %j it is locked: %s', async (props, locked) => {
  const { page } = await mountCard(props)
  expect(page.find('[role=radio]').attributes('disabled') !== undefined).toBe(locked)
  expect(page.findAll('input').length === 0).toBe(locked)
})
