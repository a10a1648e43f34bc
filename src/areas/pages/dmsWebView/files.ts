/*
 * Saves a file that the page names by its address. When that address belongs to a viewer with the
 * file's address in its "url" parameter, the inner address is downloaded, while Origin and Referer
 * still come from the outer one. The saved name is built from the page's suggestion, else from the
 * address, and the type reported back follows from that name.
 */
import { addressOf, cleanName, cutName, downloadFile, nameIn } from '@/device/localFiles'
import { CallRefused, type Handlers } from '@/features/recorder/bridge'
import { log } from '@/utils/logger'

/**
 * Malformed escapes such as "%E0" make decodeURIComponent throw; the text then comes back
 * unchanged.
 */
export function decoded(text: string) {
  try {
    return decodeURIComponent(text)
  } catch {
    return text
  }
}

/**
 * Doubles as the test for a web address, since other schemes give ''.
 */
const getOriginFromUrl = (address: string) => /^https?:\/\/[^/]*/i.exec(address)?.[0] ?? ''

const carriedBy = (address: string) => decoded(/[?&]url=([^&]*)/i.exec(address)?.[1] ?? '')

/** The address of the file that a viewer's page shows, or ''. */
const extractInnerUrl = (address: string) => (getOriginFromUrl(carriedBy(address)) ? carriedBy(address) : '')

/**
 * Takes what follows the last dot, in lower case: "a.PDF" gives "pdf", a name without a dot gives
 * ''.
 */
const extensionOf = (name: string) => /\.([^.]*)$/.exec(name)?.[1].toLowerCase() ?? ''

const extractExtFromUrl = (address: string) => extensionOf(nameIn(carriedBy(address) || address))

const fileTypes = ['pdf', 'doc', 'xls', 'ppt', 'txt']

export function inferFileType(name: string, address: string) {
  // The name's own extension goes before that of the address, and "docx" counts as "doc".
  const extension = (extensionOf(name) || extractExtFromUrl(address)).replace(/^(doc|xls|ppt)x$/, '$1')
  return fileTypes.includes(extension) ? extension : ''
}

export function buildDownloadHeader(given: Record<string, string>, Origin: string, Referer: string) {
  // Header names are compared in lower case, so a header the page has set in any spelling is not
  // added twice.
  const names = Object.keys(given).map(name => name.toLowerCase())
  const added = Object.entries({ Origin, Referer }).filter(
    ([name, value]) => value && !names.includes(name.toLowerCase()),
  )
  return { ...given, ...Object.fromEntries(added) }
}

function truncateFileName(name: string) {
  const cut = cutName(name, 120)
  if (cut !== name) log(`[file.save] 文件名超长已裁剪: ${name} → ${cut}`)
  return cut
}

/** The name under which a file is saved. It never contains a folder. */
export function buildSavedFileName(suggested: string, address: string) {
  // Applied after decoding, so an encoded slash goes too: "a%2Fb.pdf" becomes "ab.pdf".
  const clean = (name: string) => name.replace(/[\\/:*?"<>|]/g, '').trim()
  const name = clean(decoded(suggested)) || clean(nameIn(address)) || `download_${Date.now()}`
  // Only a name without a dot gets the extension of the address.
  const extension = name.includes('.') ? '' : clean(extractExtFromUrl(address))
  return truncateFileName(cleanName(extension ? `${name}.${extension}` : name))
}

/** Saves files for the page. Requests have the page's headers, and nothing of the app's session. */
export const fileCalls = (signal: AbortSignal): Handlers<'file'> => ({
  async 'file.save'({ url = '', name, headers }) {
    if (!getOriginFromUrl(url)) throw new CallRefused('仅支持 http 或 https 地址')
    const address = extractInnerUrl(url) || url
    const saved = await downloadFile(address, {
      name: buildSavedFileName(name ?? '', address),
      folder: 'downloads',
      headers: buildDownloadHeader(headers ?? {}, getOriginFromUrl(url), url),
      signal,
    })
    const path = await addressOf(saved)
    log(`[file.save] 已保存 ${path}`)
    return { name: saved.name, path, fileType: inferFileType(saved.name, address) }
  },
})
