/*
 * Checks which tabs a user gets and which tab changes load the materials again, both as tables of
 * plain inputs and results.
 */
import { expect, test } from 'vitest'
import type { MarketingRole, OrgType, UserRecord } from '@/api/login'
import { tabsFor, updatesMaterial, type TabName } from './tabs'

// Organisation 12 gets the materials by its number, 13 by its type SOCIAL. A role other than NONE
// gets the full list, which has no `ai` even with agents.
test.each([
  ['NONE', 11, 'FRANCHISEE', false, 'workbench msg me'],
  ['NONE', 13, 'SOCIAL', false, 'workbench msg material me'],
  ['NONE', 12, 'FRANCHISEE', true, 'workbench msg ai material me'],
  ['SALER', 12, 'KORVEL_FACTORY', true, 'todo workbench add material me'],
] as const)('role %s in organisation %i (%s, agents: %s)', (role, orgId, orgExtType, hasAgent, tabs) => {
  const agent = { orgCategoryId: 1, orgExtType: orgExtType as OrgType, aiIntegrate: true, aiAgentId: 'a' }
  const user = { orgId, orgExtType, categorys: hasAgent ? [agent] : [] } as unknown as UserRecord
  expect(tabsFor(role as MarketingRole, user).join(' ')).toBe(tabs)
})

// Four tabs look at `from`, five at `to`; with three nothing matches.
test.each([
  [4, 'material', 'me', true],
  [4, 'me', 'material', false],
  [5, 'me', 'material', true],
  [5, 'material', 'material', false],
  [3, 'material', 'me', false],
])('with %i tabs, from %s to %s, the materials load again: %s', (count, from, to, expected) => {
  expect(updatesMaterial(count, from as TabName, to as TabName)).toBe(expected)
})
