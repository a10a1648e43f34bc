import { addressOf, deleteFile, type LocalFile } from '@/device/localFiles'
import { platform } from '@/device/platform'
import { stored } from '@/device/storage'
import { getCommonTime } from '@/utils/getCommonTime'
import { log } from '@/utils/logger'

interface LeftFile {
  filePath: string
  cleanupTime: string
  platform: string
  type: string
  needManualCleanup: true
}

/** The files that couldn't be deleted, the latest first. */
const cleanupLog = stored<LeftFile[]>('fileCleanupLog', { of: 'phone' })
const longestLog = 50

/** Why a file couldn't be deleted. An iPhone empties its temporary folder by itself. */
function reasonOf(filePath: string) {
  if (platform() !== 'ios') return { type: 'android_fallback', message: 'Android文件已记录' }
  return filePath.includes('tmp/')
    ? { type: 'ios_auto_clean', message: 'iOS临时文件，系统将自动清理' }
    : { type: 'ios_manual_clean', message: 'iOS文件已记录，将自动清理' }
}

/** Deletes a recording's file, or notes it in the log if that fails. */
export async function deleteTempFile(file: LocalFile) {
  const filePath = await addressOf(file)
  log(`开始删除文件: ${filePath}`)
  if (await deleteFile(file)) return log('文件删除成功')
  const { type, message } = reasonOf(filePath)
  log(message)
  const left: LeftFile = {
    filePath,
    cleanupTime: getCommonTime(),
    platform: platform(),
    type,
    needManualCleanup: true,
  }
  cleanupLog.set([left, ...(cleanupLog.get() ?? [])].slice(0, longestLog))
}
