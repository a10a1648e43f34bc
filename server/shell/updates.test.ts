import { strFromU8, unzipSync } from 'fflate'
import { expect, it } from 'vitest'
import type { UpgradeData } from '@/utils/upgrade'
import { isSigned } from '@/device/signature'
import { publicKeys } from '@server/core/keys'
import { backend } from '@server/testing'

it('signs what a phone says of its version as text, never as a page with a script', async () => {
  const version = encodeURIComponent('<img src=x onerror=alert(1)>')
  const answer = await backend.request(`/pkg/check?version=${version}`)
  const { signature }: UpgradeData = (await answer.json()).data
  const download = await backend.request(`/pkg/download/${version}`)
  const file = new Uint8Array(await download.arrayBuffer())
  expect(await isSigned(file, signature!, publicKeys().VITE_UPDATE_KEY)).toBe(true)
  expect(strFromU8(unzipSync(file)['index.html'])).toBe('<h1>&lt;img src=x onerror=alert(1)&gt;</h1>')
})
