import { cmsUpload } from '@/api/uploads'

/** Stores files one after another. Answers with their addresses in the same order; the first failure ends it. */
export async function uploadFile(files: File | File[]) {
  const addresses: string[] = []
  for (const file of [files].flat()) {
    const { url } = (await cmsUpload({ file })) ?? {}
    if (!url) throw new Error(`${file.name} was stored without an address`)
    addresses.push(url)
  }
  return addresses
}
