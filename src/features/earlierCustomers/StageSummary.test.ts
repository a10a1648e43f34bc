/*
 * Mounts the summary with empty records and checks that a missing visit count reads as a dash.
 */
import { mount } from '@vue/test-utils'
import { expect, test } from 'vitest'
import type { EarlierCustomer } from '@/api/earlierCustomers'
import StageSummary from './StageSummary.vue'
import type { StageWork } from './useStageWork'

test("figures that failed to load aren't 0", () => {
  // None of the records has `data`, as after a failed load.
  const work = { counts: {}, statistics: {}, table: {}, current: 0 } as StageWork
  const summary = mount(StageSummary, { props: { work, customer: { name: '顺捷物流' } as EarlierCustomer } })
  expect(summary.text()).toContain('拜访 -')
  expect(summary.text()).not.toContain('0')
})
