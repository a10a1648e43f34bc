import 'fake-indexeddb/auto'
import { Directory, Filesystem } from '@capacitor/filesystem'
import { strToU8, zipSync } from 'fflate'
import { expect, it } from 'vitest'
import { unpack } from './documents'

const zip = (files: Record<string, string>) =>
  zipSync(Object.fromEntries(Object.entries(files).map(([name, text]) => [name, strToU8(text)])))

const list = async () =>
  (await Filesystem.readdir({ path: 'packages/app', directory: Directory.Data })).files.map(
    ({ name }) => name,
  )

it('replaces a folder as a whole, and refuses a package that leads out of it', async () => {
  await unpack(zip({ 'old.html': 'old', 'index.html': 'old' }), 'packages/app')
  await unpack(zip({ 'index.html': 'new' }), 'packages/app')
  expect(await list()).toEqual(['index.html'])

  await expect(unpack(zip({ 'more.html': '', '../../../x': '' }), 'packages/app')).rejects.toThrow(
    '../../../x',
  )
  expect(await list()).toEqual(['index.html'])
})
