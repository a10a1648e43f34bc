/*
 * Checks through the server's routes that a version is signed only once it is released, and that
 * the signature fits the bytes of the download.
 */
import { expect, it } from 'vitest'
import type { UpgradeData } from '@/utils/upgrade'
import { isSigned } from '@/device/signature'
import { publicKeys } from '@server/core/keys'
import { backend } from '@server/testing'

it('signs what was released, and nothing that whoever asks has named himself', async () => {
  const check = async (): Promise<UpgradeData> =>
    (await (await backend.request('/pkg/check?version=9.9')).json()).data
  // Must come before the release, which is stored and would answer every later check with a
  // signature.
  expect((await check()).signature).toBeUndefined()
  await backend.request('/development/release?version=1.0.1')
  const { version, signature = '' } = await check()
  const download = await backend.request(`/pkg/download/${version}`)
  const file = new Uint8Array(await download.arrayBuffer())
  expect(await isSigned(file, signature, publicKeys().VITE_UPDATE_KEY)).toBe(true)
})
