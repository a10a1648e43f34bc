import { expect, it, vi } from 'vitest'
import { shownToast } from '@/runtime/feedback'
import { addPhoneContact, copyClipboard } from './phoneHelpers'

it('says that a text was copied only when it was', async () => {
  const writeText = vi.spyOn(navigator.clipboard, 'writeText').mockRejectedValueOnce(new Error('refused'))
  await copyClipboard('A-1')
  expect(shownToast.value).toBeUndefined()

  writeText.mockResolvedValueOnce()
  await copyClipboard('A-1')
  expect(writeText).toHaveBeenLastCalledWith('A-1')
  expect(shownToast.value).toEqual({ message: '内容已复制', icon: 'success' })
})

it('answers with the failure when a contact was not added', async () => {
  expect(await addPhoneContact({ firstName: '王' })).toBeInstanceOf(Error)
})
