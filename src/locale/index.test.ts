/*
 * Checks that the phone's language is adopted once, that the user's choice then lasts, and that an
 * unknown stored language falls back to Chinese.
 */
import { expect, it, vi } from 'vitest'
import { loadStorage, storage } from '@/device/storage'
import { adoptSystemLanguage, currentLanguage, loadLanguage, setLanguage, t } from '.'

it.each([
  ['zh-TW', 'zh-Hans', '重新获取'],
  ['de-DE', 'en', 'Resend code'],
] as const)(
  'takes the language of a phone set to %s once, then only the user decides',
  async (phone, first, text) => {
    vi.spyOn(navigator, 'language', 'get').mockReturnValue(phone)
    await adoptSystemLanguage()
    expect([currentLanguage(), t('common.codeGet[1]')]).toEqual([first, text])

    // The language that the phone would not give, so adopting it a second time would show.
    const other = first === 'en' ? 'zh-Hans' : 'en'
    await setLanguage(other)
    await adoptSystemLanguage()
    expect(currentLanguage()).toBe(other)

    await loadStorage()
    await loadLanguage()
    expect(currentLanguage()).toBe(other)
  },
)

it('starts in Chinese where the chosen language is no longer there', async () => {
  // There is no pack for `fr`, so loading it fails and Chinese steps in.
  storage.set('language', 'fr')
  await loadLanguage()
  expect([currentLanguage(), t('common.codeGet[1]')]).toEqual(['zh-Hans', '重新获取'])
})
