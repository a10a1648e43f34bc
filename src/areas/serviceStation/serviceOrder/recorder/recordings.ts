import { computed, ref, shallowReactive, shallowRef } from 'vue'
import { isRefusal, messageOf } from '@/api/operation'
import { communicationUpload, talkFileTypes } from '@/api/serviceStation/serviceOrder'
import { readFile, writeFile, type LocalFile } from '@/device/localFiles'
import { stored } from '@/device/storage'
import { toast } from '@/runtime/feedback'
import { onAppShow } from '@/runtime/lifecycle'
import { kept as session } from '@/store/stored'
import { getCommonTime } from '@/utils/getCommonTime'
import { log } from '@/utils/logger'
import { deleteTempFile } from './fileCleaner'

export const talkWatermark = () => `${getCommonTime()} | 拍照上传`

type Unsent = LocalFile & { workOrderId: number }

/**
 * A talk can't be repeated, so its recording stays on the phone until the server has it. By then its user may have
 * changed to another organisation.
 */
const kept = stored<Unsent[]>('unsentRecordings', { of: 'user' })
const all = () => kept.get() ?? []
/** An upload outlives its page, and the next page must not offer it a second time. */
const onTheirWay = shallowReactive(new Set<string>())
/** These wait for a tap: sent by themselves again, they would only use up the phone's data. */
const refused = new Set<string>()
const changes = ref(0)
/** How much of the one on its way has been sent, from 0 to 1: ten minutes of talk may take as long. */
export const sentShare = ref(0)
/** The last one that has arrived. */
export const arrival = shallowRef<{ workOrderId: number; url: string }>()

function keep(recordings: Unsent[]) {
  kept.set(recordings)
  changes.value++
}
const forget = ({ uri }: Unsent) => keep(all().filter(one => one.uri !== uri))

/** An order's recordings that wait for another try. */
export const unsentOf = (workOrderId: number) =>
  computed(() => {
    void changes.value
    return all().filter(one => one.workOrderId === workOrderId && !onTheirWay.has(one.uri))
  })

/** Answers with the recording's address, or tells why there is none. */
async function upload(recording: Unsent, file: File, tell = toast) {
  onTheirWay.add(recording.uri)
  try {
    const { workOrderId, uri: key } = recording
    const form = { file, fileType: talkFileTypes.recording, workOrderId, watermark: talkWatermark() }
    const onProgress = (share: number) => (sentShare.value = share)
    const { imgUrl } = await communicationUpload(form, { key, onProgress })
    forget(recording)
    arrival.value = { workOrderId, url: imgUrl }
    void deleteTempFile(recording)
    tell('上传成功', { icon: 'success' })
    return imgUrl
  } catch (error) {
    if (isRefusal(error)) refused.add(recording.uri)
    tell(messageOf(error, '文件上传失败'))
  } finally {
    sentShare.value = 0
    onTheirWay.delete(recording.uri)
  }
}

export async function sendRecording(workOrderId: number, file: File) {
  // A full phone can't keep it, nor send it before there is room: until then the app holds it.
  const local = await writeFile(`${Date.now()}-${file.name}`, file).catch(() => ({
    name: file.name,
    uri: URL.createObjectURL(file),
  }))
  const recording = { ...local, workOrderId }
  keep([...all(), recording])
  return upload(recording, file)
}

export async function sendAgain(recording: Unsent) {
  const file = await readFile(recording).catch(error => log(`上传异常: ${messageOf(error)}`))
  if (file) return upload(recording, file)
  forget(recording)
  toast('上传异常')
}

/** By the time the line is back, their engineer is often on his way to the next order. */
async function sendUnsent() {
  // While one is sent, another may go by a tap, or the user may leave.
  const isWaiting = ({ uri }: Unsent) =>
    !onTheirWay.has(uri) && !refused.has(uri) && all().some(one => one.uri === uri)
  for (const recording of session.token.get() ? all() : []) {
    const file = isWaiting(recording) && (await readFile(recording).catch(() => {})) // its page tells that it has gone
    if (file) await upload(recording, file, log)
  }
}
void sendUnsent()
onAppShow(sendUnsent)
