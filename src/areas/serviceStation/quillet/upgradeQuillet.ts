/*
 * Updates the knowledge app's package on the phone: it asks for the newest package, compares
 * versions, downloads, checks the signature, unpacks and saves the version number last. A failure
 * ends the run, and because the number is saved only after unpacking, the same package is tried
 * again at the next check. The steps report to one growing log, shown in a dialog while the user
 * watches. Calls during a run share its promise.
 */
import { refusalOf } from '@/api/operation'
import { getLatestH5Info, type H5Package } from '@/api/quillet'
import { env, QUILLET_APP_ID, SERVER_URL, UPDATE_KEY } from '@/config'
import { unpack } from '@/device/documents'
import { deleteFile, downloadFile, DownloadRefused, readFile } from '@/device/localFiles'
import { isSigned } from '@/device/signature'
import { stored } from '@/device/storage'
import { loading, modal } from '@/runtime/feedback'
import { isSafe } from '@/utils/upgrade'

/** Where the knowledge app's package lies in the app's private documents. */
export const quilletFolder = 'static/H5'

const downloadTimeOut = 120_000

const installedVersion = stored<string>('quillet_h5_version', { of: 'phone' })
/**
 * An empty text stands for no installed version; compareVersion then answers false, so the offered
 * package is installed.
 */
const getLocalVersion = () => installedVersion.get() ?? ''

/** True when the first version is at least the second. */
export function compareVersion(first: string, second: string) {
  if (!first || !second) return false
  // Keeps digits and dots and drops one dot at the end: "v1.2." becomes [1, 2].
  const numbers = (version: string) =>
    version
      .replace(/[^\d.]/g, '')
      .replace(/\.$/, '')
      .split('.')
      .map(Number)
  const mine = numbers(first)
  const theirs = numbers(second)
  const places = Array.from({ length: Math.max(mine.length, theirs.length) }, (_, place) => place)
  // The first place that differs decides. For 1.10 against 1.9 the differences are 0 and 1, so the
  // answer is true; equal versions have no such place and count as 0.
  const difference = places.map(place => (mine[place] ?? 0) - (theirs[place] ?? 0)).find(Boolean)
  return (difference ?? 0) >= 0
}

/**
 * The message of an Error isn't enumerable, so JSON.stringify on the error itself would leave it
 * out.
 */
const asText = (error: unknown) => JSON.stringify({ message: (error as Error)?.message ?? String(error) })

/**
 * The update under way. A second caller gets this promise, and the isWatched it passed is not
 * used; finally clears the variable so that a later call starts anew.
 */
let running: Promise<void> | undefined

/**
 * Brings the knowledge app up to date. After a failure the installed version stays. Its dialogs show only while the user
 * watches.
 */
export const checkAndUpdate = (isWatched = () => true) =>
  (running ??= update(isWatched).finally(() => (running = undefined)))

async function update(isWatched: () => boolean) {
  let log = ''
  /** Adds a line to the log, which a dialog shows. */
  const tell = async (line: string) => {
    // The line is kept even when nobody watches, so a later dialog also shows what happened
    // before.
    log += `${line}\n`
    if (isWatched())
      await modal({ title: '提示', content: log.trim(), showCancel: false, confirmText: '知道了' })
  }
  const during: typeof loading = (title, task) => (isWatched() ? loading(title, task) : task())

  const offered = await newestPackage(tell)
  if (!offered || compareVersion(getLocalVersion(), offered.version)) return
  if (!offered.url) return void (await tell('更新包下载地址为空，跳过更新'))
  if (!isSafe(offered.url, SERVER_URL)) return void (await tell('更新包下载地址不安全，跳过更新'))

  const file = await download(offered.url, tell, during)
  if (!file) return
  try {
    await during('正在解压更新...', async () => {
      // The check comes before unpacking, so a package that fails it never reaches the folder of
      // the installed one. A missing signature is checked as an empty text, and without an
      // UPDATE_KEY the check is left out.
      if (UPDATE_KEY && !(await isSigned(file, offered.signature ?? '', UPDATE_KEY)))
        throw new Error('更新包签名无效')
      await unpack(file, quilletFolder)
    })
  } catch (error) {
    return void (await tell(`解压更新包失败：${asText(error)}`))
  }
  await tell('解压更新包成功')
  // The result is an error or nothing; save doesn't need the try block above.
  const failure = await installedVersion.save(offered.version)
  await tell(failure ? `保存版本号失败：${asText(failure)}` : '保存版本号成功')
}

type Tell = (line: string) => Promise<unknown>

async function newestPackage(tell: Tell): Promise<H5Package | undefined> {
  const failure = '获取更新包信息失败：'
  try {
    // Every environment other than prod asks for the test package.
    const envType = env === 'prod' ? 'prod' : 'test'
    const answer = await getLatestH5Info({ appId: QUILLET_APP_ID, envType })
    if (answer?.data) return answer.data
    await tell(`${failure}null`)
  } catch (error) {
    // The user is told what the server sent with a refusal, while other errors go to the console
    // only. Either way the function returns undefined, which ends the update.
    const refusal = refusalOf(error)
    if (refusal) await tell(failure + JSON.stringify(refusal.data?.data ?? null))
    else console.error('quillet:', error)
  }
}

async function download(url: string, tell: Tell, during: typeof loading) {
  try {
    const file = await during('正在下载更新包...', async () => {
      const packed = await downloadFile(url, { timeOut: downloadTimeOut })
      // The downloaded file is deleted whether or not it could be read; from here on the package
      // exists in memory.
      return readFile(packed).finally(() => deleteFile(packed))
    })
    await tell('下载更新包成功')
    return new Uint8Array(await file.arrayBuffer())
  } catch (error) {
    const isRefused = error instanceof DownloadRefused
    await tell(isRefused ? `下载更新包失败，状态码：${error.status}` : `下载更新包失败：${asText(error)}`)
  }
}
