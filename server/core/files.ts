import { mkdirSync, writeFileSync } from 'node:fs'
import { tmpdir } from 'node:os'
import { basename, dirname, join } from 'node:path'
import { serveStatic } from '@hono/node-server/serve-static'
import dayjs from 'dayjs'
import type { Audience } from '@/api/audience'
import type { Operation } from '@/api/operation'
import { now } from './clock'
import { databasePath } from './database'
import { Refusal } from './refusal'
import { newSecret } from './secret'
import { route, serve } from './serve'
import { stamp } from './watermark'

/** What may be uploaded, and as what it is sent back: nothing that a browser would run. */
const types: Record<string, string> = {
  jpg: 'image/jpeg',
  jpeg: 'image/jpeg',
  png: 'image/png',
  gif: 'image/gif',
  webp: 'image/webp',
  heic: 'image/heic',
  mp4: 'video/mp4',
  mov: 'video/quicktime',
  webm: 'video/webm',
  mp3: 'audio/mpeg',
  m4a: 'audio/mp4',
  aac: 'audio/aac',
  amr: 'audio/amr',
  wav: 'audio/wav',
  pdf: 'application/pdf',
  doc: 'application/msword',
  docx: 'application/vnd.openxmlformats-officedocument.wordprocessingml.document',
  xls: 'application/vnd.ms-excel',
  xlsx: 'application/vnd.openxmlformats-officedocument.spreadsheetml.sheet',
  ppt: 'application/vnd.ms-powerpoint',
  pptx: 'application/vnd.openxmlformats-officedocument.presentationml.presentation',
  txt: 'text/plain; charset=utf-8',
  csv: 'text/csv; charset=utf-8',
  zip: 'application/zip',
}
/** The drawings are this server's own. */
const sentTypes: Record<string, string> = { ...types, svg: 'image/svg+xml' }

const megabytesAllowed = 50

const extensionOf = (name: string) => name.split('.').pop()!.toLowerCase()

/** Beside the database; a database in memory leaves nothing behind in the project. */
const folder = join(
  databasePath() === ':memory:' ? join(tmpdir(), 'korvel') : dirname(databasePath()),
  'files',
)
mkdirSync(folder, { recursive: true })

/** The name under which a new file is kept. */
export function newFileName(extension: string) {
  if (extension && !Object.hasOwn(types, extension.toLowerCase())) throw new Refusal('不支持该文件类型')
  return newSecret() + (extension && `.${extension}`)
}

const keep = (name: string, content: Buffer | string) => writeFileSync(join(folder, name), content)

/** Keeps an uploaded file, under a new name unless it has been given one. */
export async function keepFile(file?: string | File | (string | File)[], name?: string) {
  if (!file || typeof file === 'string' || Array.isArray(file)) throw new Refusal('请选择要上传的文件')
  if (file.size > megabytesAllowed * 1024 * 1024) throw new Refusal(`文件不能超过${megabytesAllowed}MB`)
  const named = extensionOf(file.name)
  // A picture straight from a camera has no name.
  const typed = Object.keys(types).find(one => types[one] === file.type)
  const key = name ?? newFileName(Object.hasOwn(types, named) ? named : (typed ?? named))
  const content = Buffer.from(await file.arrayBuffer())
  keep(key, content)
  return { key, name: file.name, content }
}

/** A copy of a picture with the time and the text on it. Answers with its name; other files have none. */
function keepStamped(content: Buffer, text: string) {
  const stamped = stamp(content, [dayjs(now()).format('YYYY-MM-DD HH:mm'), ...text.split(' | ')])
  if (!stamped) return
  const key = `${newSecret()}.svg`
  keep(key, stamped)
  return key
}

/**
 * Takes one file in the form field "file", and prints the text in "watermark" on a picture. Upload paths differ
 * in what their callers call its address.
 */
export function serveUpload(operation: Operation<any, any>, audience: Audience) {
  serve(operation, audience, async ({ file, watermark }: { file: File; watermark?: string }, { address }) => {
    const { key, name, content } = await keepFile(file)
    const stamped = watermark && keepStamped(content, watermark)
    const url = address(`files/${key}`)
    const imgUrl = stamped ? address(`files/${stamped}`) : url
    return { url, imgUrl, trueImgUrl: url, key, name, fileName: name }
  })
}

/** Answers with the file that the path ends with. */
export const sendFile = serveStatic({
  root: folder,
  rewriteRequestPath: path => basename(path),
  onFound(path, http) {
    http.header('Content-Type', sentTypes[extensionOf(path)] ?? 'application/octet-stream')
    http.header('X-Content-Type-Options', 'nosniff')
  },
  onNotFound() {
    throw new Refusal('文件不存在', 404, 404)
  },
})

route('get', 'files/{key}', sendFile)
