import { expect, it, onTestFinished } from 'vitest'
import { enterApp, leaveApp } from '@/testing/phone'
import { digitsToDial } from './phone'

it.each([
  ['\u202a+86 138-0013-8000\u202c', '+8613800138000'],
  ['+7 (912) 345-67-89', '+79123456789'],
  ['（0571）88001234转802', '057188001234'],
  ['0571—88001234 / 13800138000', '057188001234'],
  ['电话：400 800 1234', '4008001234'],
])('for %s it dials %s', (text, digits) => {
  expect(digitsToDial(text)).toBe(digits)
})

it.each([
  ['android', { note: 'WeChat: li-4' }],
  ['ios', { urls: ['WeChat: li-4'] }],
] as const)('adds a contact on %s with the texts that it has, and no others', async (platform, place) => {
  onTestFinished(leaveApp)
  const created: string[] = []
  enterApp(platform, {
    '@capacitor-community/contacts': {
      Contacts: {
        requestPermissions: async () => ({ contacts: 'granted' }),
        createContact: async ({ contact }: { contact: object }) => void created.push(JSON.stringify(contact)),
      },
    },
  })
  const { addContact } = await import('./phone')
  await addContact({ firstName: '李四', weChatNumber: 'li-4' })
  await addContact({ firstName: '李四' })
  expect(JSON.parse(created[0])).toMatchObject({ name: { given: '李四' }, phones: [], ...place })
  expect(created.join()).not.toContain('null')
})
