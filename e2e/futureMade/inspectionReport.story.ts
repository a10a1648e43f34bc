/*
 * Checks that a date is put back when its figures fail to load. Only the first change to 2022
 * fails, so the button must show 2021 again, and the same choice then succeeds.
 */
import { cast, expect, spare, test } from '@e2e/support'

test('the day goes back when its figures fail', async ({ phone, backend }) => {
  spare('away', 'the refresh of the return meets the failure')
  await phone.signIn(cast.factoryClerk, '/futureMade/inspectionReport/index', { currDate: '2021-03-04' })
  await expect(phone.text('当日总结:')).toBeVisible()
  await backend.rule({ path: 'warn-statistics-data', status: 500, times: 1 })
  await phone.tap('2021年03月04日')
  await phone.choose('2022年')
  await phone.expectToast('网络超时')
  await phone.tap('2021年03月04日')
  await phone.choose('2022年')
  await expect(phone.button('2022年03月04日')).toBeVisible()
})
