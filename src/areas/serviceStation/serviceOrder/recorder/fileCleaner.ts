import { deleteFile, type LocalFile } from '@/device/localFiles'
import { platform } from '@/device/platform'
import { stored } from '@/device/storage'
import { getCommonTime } from '@/utils/common'

interface LeftFile {
  filePath: string
  cleanupTime: string
  platform: string
  type: string
  needManualCleanup: true
}

/** The files that couldn't be deleted, the latest first. */
const cleanupLog = stored<LeftFile[]>('fileCleanupLog')
const longestLog = 50

/** Deletes a recording's file. It never fails: what stays is left to the system, and written down. */
export async function deleteTempFile(file: LocalFile) {
  if (await deleteFile(file)) return
  const left: LeftFile = {
    filePath: file.uri,
    cleanupTime: getCommonTime(),
    platform: platform(),
    type: `${platform()}_fallback`,
    needManualCleanup: true,
  }
  cleanupLog.set([left, ...(cleanupLog.get() ?? [])].slice(0, longestLog))
}
