/*
 * Stores a user with the given categories, then checks both the answer and the toast for an
 * organisation.
 */
import { expect, it } from 'vitest'
import { storage } from '@/device/storage'
import { shownToast } from '@/runtime/feedback'
import { diagnosisLoginCheck } from './diagnosisLoginCheck'

/**
 * The category 9 doesn't pass by its id, as 1 would, so orgExtType alone decides.
 */
const factory = [{ orgCategoryId: 9, orgExtType: 'KORVEL_FACTORY' }]
const open = { valid: true, workStatus: true }
it.each([
  ['the factory', open, factory, true, undefined],
  ['another company', open, [{ orgCategoryId: 9, orgExtType: 'SOCIAL' }], false, undefined],
  ['a disabled account', { ...open, valid: false }, factory, false, '该账号已被禁用,请联系管理员'],
  [
    'a company left',
    { ...open, workStatus: false },
    factory,
    false,
    '您现已离职该公司,暂不允许操作此公司数据!',
  ],
])('knows who may use the diagnosis: %s', (_, org, categorys, allowed, toast) => {
  // The check is called without a user and so falls back to the stored one.
  storage.set('userData', { categorys })
  expect([diagnosisLoginCheck(org), shownToast.value?.message]).toEqual([allowed, toast])
})
