import { expect, it } from 'vitest'
import { storage } from '@/device/storage'
import { cast } from '@server/core/cast'
import { backend, person, refused } from '@server/testing'
import { uploadFile } from './uploadFile'

it('stores several files in their order, and stops at the first that fails', async () => {
  storage.set('Token', person(cast.salesperson).session.access_token)
  const textAt = async (address: string) => (await backend.request(address.replace(/.*ApiPrefix/, ''))).text()
  const [first, second] = await uploadFile(['1', '2'].map(text => new File([text], `${text}.txt`)))
  expect(await textAt(first)).toBe('1')
  expect(await textAt(second)).toBe('2')
  expect(await uploadFile([])).toEqual([])
  await refused(uploadFile([new File(['1'], 'a.exe'), new File(['2'], 'b.txt')]), '不支持该文件类型')
})
