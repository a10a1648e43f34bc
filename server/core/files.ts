import { createHash } from 'node:crypto'
import { mkdirSync, readFileSync, renameSync, writeFileSync } from 'node:fs'
import { tmpdir } from 'node:os'
import { basename, dirname, join } from 'node:path'
import { serveStatic } from '@hono/node-server/serve-static'
import dayjs from 'dayjs'
import type { MiddlewareHandler } from 'hono'
import type { Audience } from '@/api/audience'
import { isTooLarge, tooLargeTexts, type Operation } from '@/api/operation'
import type { UploadForm } from '@/api/uploads'
import { loadedOnce } from '@/utils/loadedOnce'
import { now } from './clock'
import { collection, databasePath } from './database'
import { html } from './html'
import { Refusal, refuseUnless } from './refusal'
import { Registry } from './registry'
import { newSecret } from './secret'
import { route, serve, type Call } from './serve'
import { stamp } from './watermark'

/** The types of files that may be uploaded, and their content types: nothing that a browser would run. */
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
  ogg: 'audio/ogg',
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
  gpx: 'application/gpx+xml',
}
/** All SVG is drawn by this server. An uploaded GPX track goes out as plain text: its XML could hold a script. */
const sentTypes: Record<string, string> = { ...types, svg: 'image/svg+xml', gpx: types.txt }

const extensionOf = (name: string) => name.split('.').pop()!.toLowerCase()

/** Files lie beside the database, or in a temporary folder if that is in memory. */
const folder = join(
  databasePath() === ':memory:' ? join(tmpdir(), 'korvel') : dirname(databasePath()),
  'files',
)
mkdirSync(folder, { recursive: true })

/** The name under which a new file is kept. */
export function newFileName(extension: string) {
  refuseUnless(!extension || Object.hasOwn(types, extension.toLowerCase()), '不支持该文件类型')
  return newSecret() + (extension && `.${extension}`)
}

/** The address under which records name a file. */
const addressOf = (fileName: string) => `/shopApiPrefix/files/${fileName}`

interface StoredFile {
  address: string
  /** The name that the file came with, and the organisation of whoever uploaded it. */
  name: string
  orgId?: number
}
const files = collection<StoredFile>('files')

function save(fileName: string, name: string, content: Buffer | string, orgId?: number) {
  writeFileSync(join(folder, fileName), content)
  return files.insert({ address: addressOf(fileName), name, orgId }).address
}

/** Stores a file that this server has made, such as a report, and returns its address. */
export const saveMadeFile = (name: string, content: Buffer | string) =>
  save(newFileName(extensionOf(name)), name, content)

/** Stores an uploaded file, under `fileName` or a new name. */
export async function saveUpload(
  file?: string | File | (string | File)[],
  { fileName, orgId }: { fileName?: string; orgId?: number } = {},
) {
  refuseUnless(file && typeof file !== 'string' && !Array.isArray(file), '请选择要上传的文件')
  refuseUnless(!isTooLarge(file), tooLargeTexts[0])
  const extension = extensionOf(file.name)
  // A picture straight from a camera has no name.
  const typeExtension = Object.keys(types).find(one => types[one] === file.type)
  fileName ??= newFileName(Object.hasOwn(types, extension) ? extension : (typeExtension ?? extension))
  const content = Buffer.from(await file.arrayBuffer())
  return { address: save(fileName, file.name, content, orgId), name: file.name, content }
}

const demoFiles = new Registry<string, { name: string; write: () => Promise<void> }>('demo file')

/**
 * Declares a file for demo records, at the top of a module, and returns its address. The file is made when it is first
 * fetched: `demoFile('产品手册.pdf', () => pdf('产品手册', lines))`.
 */
export function demoFile(name: string, make: () => Promise<Buffer> | Buffer | string) {
  const fileName = `demo-${createHash('sha1').update(name).digest('hex').slice(0, 16)}.${extensionOf(name)}`
  async function write() {
    const draft = join(folder, newSecret()) // other processes may be reading the file
    writeFileSync(draft, await make())
    renameSync(draft, join(folder, fileName))
  }
  demoFiles.add(fileName, { name, write: loadedOnce(write) })
  return addressOf(fileName)
}

/** The address of a picture that shows this text, for the photos of demo records. It needs no declaration. */
export const demoPhoto = (text: string) => addressOf(`photo-${Buffer.from(text).toString('base64url')}.svg`)

function textOfPhoto(fileName: string) {
  const encoded = /^photo-([\w-]+)\.svg$/.exec(fileName)?.[1]
  return encoded && Buffer.from(encoded, 'base64url').toString()
}

const drawPhoto = (text: string) =>
  html`<svg xmlns="http://www.w3.org/2000/svg" width="640" height="480" viewBox="0 0 640 480">
    <rect width="640" height="480" fill="#dfe9ff" />
    <path d="M0 480 200 300l110 90 130-130 200 220z" fill="#b4cbff" />
    <text x="320" y="200" text-anchor="middle" font-family="sans-serif" font-size="44" fill="#111e36">
      ${text}
    </text>
  </svg>`.toString()

/** The file with this address, whatever its origin. Undefined for a file that isn't here. */
export function storedFile(namedAddress: string): StoredFile | undefined {
  const fileName = basename(namedAddress)
  const address = addressOf(fileName)
  const demoName = demoFiles.get(fileName)?.name ?? textOfPhoto(fileName)
  return demoName ? { address, name: demoName } : files.where('address', address).at(0)
}

/** The address of a file that a form names, which is refused if its upload has failed. */
export function requireFile(namedAddress: string) {
  const file = storedFile(namedAddress)
  refuseUnless(file, '文件未上传成功，请删除后重新上传')
  return file.address
}

/** The content of an uploaded file, or of one from `saveMadeFile`. */
export const contentOf = ({ address }: StoredFile) => readFileSync(join(folder, basename(address)))

/** Stores the file of a form, and for a picture also a copy with the time and the watermark on it. */
async function takeUpload({ file, watermark, time }: UploadForm, call: Call) {
  const orgId = call.org.id
  const { address: url, name, content } = await saveUpload(file, { orgId })
  // "2026-03-15T08:30:00+08:00" is shown as "2026-03-15 08:30:00", whatever the time zone.
  const shownTime = time?.replace(/T([\d:]{8}).*/, ' $1') || dayjs(now()).format('YYYY-MM-DD HH:mm')
  const stamped = watermark && stamp(content, [shownTime, ...watermark.split(' | ')])
  const imgUrl = stamped ? save(`${newSecret()}.svg`, name, stamped, orgId) : url
  // Callers read the address from different fields. Some send the key in its place.
  return {
    url,
    imgUrl,
    trueImgUrl: url,
    downUrl: url,
    fileUrl: url,
    key: url,
    fileKey: url,
    name,
    fileName: name,
  }
}

/** Takes one file in the form field "file". `then` may enter it in a record, and add to the answer. */
export function serveUpload<Form extends UploadForm>(
  operation: Operation<Form, any>,
  audience: Audience,
  then?: (stored: Awaited<ReturnType<typeof takeUpload>>, form: Form, call: Call) => object | void,
) {
  serve(operation, audience, async (form, call) => {
    const stored = await takeUpload(form, call)
    return { ...stored, ...then?.(stored, form, call) }
  })
}

const sendKept = serveStatic({
  root: folder,
  rewriteRequestPath: path => basename(path),
  onFound(path, http) {
    const type = sentTypes[extensionOf(path)] ?? 'application/octet-stream'
    http.header('Content-Type', type)
    // A picture never changes under its name, so phones load it only once.
    if (type.startsWith('image/')) http.header('Cache-Control', 'private, max-age=31536000, immutable')
    http.header('X-Content-Type-Options', 'nosniff')
  },
  onNotFound() {
    throw new Refusal('文件不存在', 404)
  },
})

/** Sends the file that the path ends with. */
export const sendFile: MiddlewareHandler = async (http, next) => {
  const fileName = basename(http.req.path)
  const text = textOfPhoto(fileName)
  if (text) return http.body(drawPhoto(text), 200, { 'Content-Type': sentTypes.svg })
  await demoFiles.get(fileName)?.write()
  return sendKept(http, next)
}

route('get', 'files/{key}', sendFile)
