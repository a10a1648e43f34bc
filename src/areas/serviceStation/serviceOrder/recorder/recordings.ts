import { computed, ref, shallowReactive, shallowRef } from 'vue'
import { isRefusal, messageOf } from '@/api/operation'
import { communicationUpload, talkFileTypes } from '@/api/serviceStation/serviceOrder'
import { newId } from '@/device/ids'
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

/** The recordings that the server doesn't have yet. They stay with their user, also in another organisation. */
const kept = stored<Unsent[]>('unsentRecordings', { of: 'user' })
const all = () => kept.get() ?? []
/** The recordings that are being uploaded, by their names. */
const onTheirWay = shallowReactive(new Set<string>())
/** The recordings that the server has refused, by their names. They are only sent again with a tap. */
const refused = new Set<string>()
const changes = ref(0)
/** The progress of the current upload, from 0 to 1. */
export const sentShare = ref(0)
/** The recording that was uploaded last. */
export const arrival = shallowRef<{ workOrderId: number; url: string }>()

function keep(recordings: Unsent[]) {
  kept.set(recordings)
  changes.value++
}
const forget = ({ name }: Unsent) => keep(all().filter(one => one.name !== name))

/** An order's recordings that have to be sent again. */
export const unsentOf = (workOrderId: number) =>
  computed(() => {
    void changes.value
    return all().filter(one => one.workOrderId === workOrderId && !onTheirWay.has(one.name))
  })

/** Uploads a recording, and returns its address. */
async function upload(recording: Unsent, file: File, tell = toast) {
  onTheirWay.add(recording.name)
  try {
    const { workOrderId, name: key } = recording
    const form = { file, fileType: talkFileTypes.recording, workOrderId, watermark: talkWatermark() }
    const onProgress = (share: number) => (sentShare.value = share)
    const { imgUrl } = await communicationUpload(form, { key, onProgress })
    forget(recording)
    arrival.value = { workOrderId, url: imgUrl }
    void deleteTempFile(recording)
    tell('上传成功', { icon: 'success' })
    return imgUrl
  } catch (error) {
    if (isRefusal(error)) refused.add(recording.name)
    tell(messageOf(error, '文件上传失败'))
  } finally {
    sentShare.value = 0
    onTheirWay.delete(recording.name)
  }
}

export async function sendRecording(workOrderId: number, file: File) {
  const name = `${newId()}-${file.name}`
  // On a phone without free space, the recording stays in the memory.
  const local = await writeFile(name, file).catch(() => ({ name, uri: URL.createObjectURL(file) }))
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

/** Sends all recordings that are left, whatever page is open. */
async function sendUnsent() {
  const isWaiting = ({ name }: Unsent) =>
    !onTheirWay.has(name) && !refused.has(name) && all().some(one => one.name === name)
  for (const recording of session.token.get() ? all() : []) {
    const file = isWaiting(recording) && (await readFile(recording).catch(() => {}))
    if (file) await upload(recording, file, log)
  }
}
void sendUnsent()
onAppShow(sendUnsent)
