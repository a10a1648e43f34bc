import { Directory, Filesystem } from '@capacitor/filesystem'
import { encodeBase64 } from './base64'

const directory = Directory.Data

const remove = (path: string) => Filesystem.rmdir({ path, directory, recursive: true }).catch(() => {})
const rename = (from: string, to: string) => Filesystem.rename({ from, to, directory })

/** Unpacks a zip into a folder of the app's private documents. What was there goes when everything is in place. */
export async function unpack(zip: Uint8Array, folder: string) {
  const { unzipSync } = await import('fflate')
  const files = Object.entries(unzipSync(zip)).filter(([name]) => !name.endsWith('/'))
  const stray = files.find(([name]) => name.split(/[/\\]/).includes('..'))
  if (stray) throw new Error(`${stray[0]} leads out of the folder`)

  const [fresh, old] = [`${folder}.new`, `${folder}.old`]
  await Promise.all([remove(fresh), remove(old)])
  for (const [name, content] of files) {
    const data = await encodeBase64(new Blob([content as BlobPart]))
    await Filesystem.writeFile({ path: `${fresh}/${name}`, directory, data, recursive: true })
  }
  await rename(folder, old).catch(() => {}) // there is none the first time
  await rename(fresh, folder)
  await remove(old)
}
