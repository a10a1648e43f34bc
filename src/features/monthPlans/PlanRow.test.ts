/*
 * Checks that a plan row shows just those details about charging stations that its answers call
 * for.
 */
import { mount } from '@vue/test-utils'
import { expect, test } from 'vitest'
import ExpandButton from '@/kit/page/ExpandButton.vue'
import PlanRow from './PlanRow.vue'

/**
 * These details are filled in whatever the answers are. With `haveStation` 0, a row that ignored
 * the answer would still show the station count of 3.
 */
const entered = {
  customerId: 1,
  customerName: '恒远物流',
  stationCount: 3,
  nextPlan: '增加两台充电桩',
  haveStationPlanDetail: '明年在北门建站',
}

test.each([
  [{ haveStation: 0, haveStationPlan: 0 }, ['存在充换电站：否', '有建站计划：否']],
  [{ haveStation: 1, meetRequire: 1 }, ['存在充换电站：是', '充换电站数量：3', '满足场景需求：是']],
  [
    { haveStation: 1, meetRequire: 0 },
    ['存在充换电站：是', '充换电站数量：3', '满足场景需求：否', '下一步计划：增加两台充电桩'],
  ],
] as const)('with the answers %j a row shows only what they ask for', async (answers, lines) => {
  const row = mount(PlanRow, {
    props: { row: { ...entered, ...answers }, visitMonth: '2027-01', unit: '台' },
  })
  await row.findComponent(ExpandButton).trigger('click')
  // The first two paragraphs are the month and the goal, which don't depend on the answers.
  const [_month, _goal, ...details] = row.findAll('p').map(one => one.text())
  expect(details).toEqual(lines)
})
