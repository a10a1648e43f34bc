import { expect, it, onTestFinished } from 'vitest'
import { enterApp, leaveApp } from '@/testing/phone'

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
