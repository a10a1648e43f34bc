import { mkdirSync, writeFileSync } from 'node:fs'
import { tmpdir } from 'node:os'
import { basename, dirname, join } from 'node:path'
import { serveStatic } from '@hono/node-server/serve-static'
import dayjs from 'dayjs'
import { now } from './clock'
import { databasePath } from './database'
import { Refusal } from './refusal'
import { newSecret } from './secret'
import { callOf, route } from './serve'
import { sessionEnded } from './session'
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

const megabytesAllowed = 50

const extensionOf = (name: string) => name.split('.').pop()!.toLowerCase()

/** Beside the database; a database in memory leaves nothing behind in the project. */
const folder = join(
  databasePath() === ':memory:' ? join(tmpdir(), 'korvel') : dirname(databasePath()),
  'files',
)
mkdirSync(folder, { recursive: true })

function keep(content: Buffer | string, extension: string) {
  const key = `${newSecret()}.${extension}`
  writeFileSync(join(folder, key), content)
  return key
}

/** Keeps an uploaded file, and answers with its name here. */
export async function keepFile(file?: string | File | (string | File)[]) {
  if (!file || typeof file === 'string' || Array.isArray(file)) throw new Refusal('请选择要上传的文件')
  if (file.size > megabytesAllowed * 1024 * 1024) throw new Refusal(`文件不能超过${megabytesAllowed}MB`)
  const named = extensionOf(file.name)
  // A picture straight from a camera has no name.
  const extension = Object.hasOwn(types, named)
    ? named
    : Object.keys(types).find(one => types[one] === file.type)
  if (!extension) throw new Refusal('不支持该文件类型')
  const content = Buffer.from(await file.arrayBuffer())
  return { key: keep(content, extension), name: file.name, content, type: types[extension] }
}

/**
 * Takes one file in the form field "file", and prints the text in "watermark" on a picture. Upload paths differ
 * in what their callers call its address.
 */
export function serveUpload(path: string) {
  route('post', path, async http => {
    const call = callOf(http)
    if (!call.token) throw sessionEnded()
    const { file, watermark } = await http.req.parseBody()
    const { key, name, content, type } = await keepFile(file)
    const time = dayjs(now()).format('YYYY-MM-DD HH:mm')
    const stamped = watermark && stamp(content, type, [time, ...String(watermark).split(' | ')])
    const url = call.address(`files/${key}`)
    const imgUrl = stamped ? call.address(`files/${keep(stamped, 'svg')}`) : url
    return http.json({ url, imgUrl, trueImgUrl: url, key, name, fileName: name })
  })
}

route(
  'get',
  'files/{key}',
  serveStatic({
    root: folder,
    rewriteRequestPath: path => basename(path),
    onFound(path, http) {
      http.header('Content-Type', types[extensionOf(path)] ?? 'image/svg+xml')
      http.header('X-Content-Type-Options', 'nosniff')
    },
    onNotFound() {
      throw new Refusal('文件不存在', 404, 404)
    },
  }),
)
