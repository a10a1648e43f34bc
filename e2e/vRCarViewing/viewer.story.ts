/*
 * Checks that a script address handed over as vrUrl gets the notice of an unknown model and no
 * frame, while a model tapped in the list does open in a frame.
 */
import { cast, expect, test } from '@e2e/support'

test('only the listed models open in the viewer', async ({ phone, page }) => {
  await phone.signIn(cast.salesperson, '/marketing/crm/vRCarViewing/details', {
    vrUrl: 'javascript:alert(1)',
  })
  await expect(phone.text('没有该车型')).toBeVisible()
  await expect(page.locator('iframe')).toHaveCount(0)

  await phone.open('/marketing/crm/vRCarViewing/list')
  await phone.tap('KH9 氢燃料牵引车')
  await expect(page.frameLocator('iframe').getByText('KH9-110')).toBeVisible()
})
