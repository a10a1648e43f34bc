/*
 * Checks how answers, skipped steps and orders decide the stage that a follow-up saves. The table
 * replays the way of a user: `marksOf` gives the marks at opening, each letter runs `stepNext`
 * once, and `followUpOf` builds what is sent. The other tests cover the marks of earlier steps and
 * the reasons that hold a user up.
 */
import { expect, test } from 'vitest'
import { followUpOf, formOf, marksOf, obstacleOf, startOf, stepNext } from './progress'
import type { FollowUpForm } from './steps'

const basics = { id: '1', name: '马建国', phone: '', intentionLevel: 'LEVEL_6', followRemark: '已联系' }
const leadAt = (followStatus: number, fields: Partial<FollowUpForm> = {}) =>
  formOf({ ...basics, followStatus, ...fields })

/**
 * Completes the product step: with `haveTastingOfficer` at 0, the row that names an officer is
 * hidden and not required.
 */
const product = {
  workingConditionId: '1',
  intentionCarType: '200',
  haveTastingOfficer: 0,
  focusTagId: '1',
} as const
/**
 * Leaves out `secondPhoneConnection`, which each case sets for itself.
 */
const secondCall = {
  secondCallWay: 1,
  coreResistancePoint: '油耗',
  haveOldCustomer: 0,
  guideOrder: 1,
} as const
const signed = { signContract: 0, orderPhone: '135' } as const

// Each letter of a way leaves a step: "n" by "下一步", "s" by skipping it.
test.each<[string, number, Partial<FollowUpForm>, string, string[], number, string]>([
  ['a missed first call', 10, { phoneConnection: 0 }, '', [], 20, ''],
  ['a first call', 10, { phoneConnection: 1, firstCallWay: 0 }, '', [], 30, ''],
  ['steps that were never shown', 30, { ...product, ...signed }, '', [], 30, ''],
  ['a skipped step before a complete one', 30, product, 's', [], 50, '30'],
  ['only empty steps', 30, {}, 'sss', [], 30, ''],
  ['an officer who is not named', 40, { ...product, haveTastingOfficer: 1 }, '', [], 40, ''],
  ['only a screenshot', 40, { guideOrderScreenshot: 'a.png' }, 's', [], 50, '40'],
  ['a missed second call', 50, { ...secondCall, secondPhoneConnection: 0 }, '', [], 50, ''],
  [
    'a second call',
    50,
    { ...secondCall, secondPhoneConnection: 1, skipFollowStatus: '30' },
    '',
    [],
    60,
    '30',
  ],
  ['a "no" to signing', 70, signed, 'n', [], 70, ''],
  ['a signed contract', 70, { ...signed, signContract: 1 }, 'n', [], 75, ''],
  ['orders', 70, signed, 'n', ['7'], 80, ''],
  ['a deposit without its step', 75, {}, '', [], 70, ''],
])('after %s, a lead is at stage $5', (_, status, fields, way, orderIds, followStatus, skipFollowStatus) => {
  // A lead at 75 opens at the last step, as `formOf` treats it as won. Without answers or orders
  // it falls back to 70.
  const form = leadAt(status, fields)
  // `turn` counts from the opening step. At stage 30 that is index 1, so "s" gives done, skipped,
  // current.
  const marks = [...way].reduce(
    (all, move, turn) => stepNext(all, startOf(form) + turn, form, move === 's'),
    marksOf(form),
  )
  const saved = followUpOf(form, marks, orderIds)
  expect(saved).toMatchObject({ followStatus, skipFollowStatus })
  expect(saved.bindOrderVO?.ids ?? []).toEqual(orderIds)
})

test('a step that the lead has left keeps its mark', () => {
  // Stage 50 opens index 3. Index 1 has stage 30, which is below 50, so going on from it changes
  // nothing.
  const form = leadAt(50, { skipFollowStatus: '30' })
  expect(stepNext(marksOf(form), 1, form, false)).toEqual(['done', 'skipped', 'done', 'current'])
})

test.each<[number, Partial<FollowUpForm>, string, boolean]>([
  [0, {}, '基础信息没填', false],
  [2, { ...product, followRemark: '' }, '未完成的填写项', true],
  [3, { ...secondCall, secondPhoneConnection: 0 }, '再呼电话未接通', true],
  [5, { signContract: 1 }, '此步骤无法跳过', false],
])('step %i with %o holds the user up', (index, fields, text, maySkip) => {
  expect(obstacleOf(index, leadAt(10, fields))).toEqual({ text: expect.stringContaining(text), maySkip })
})
