/*
 * Gives a page one `download` function that chooses its way by the type of the material: pictures
 * and videos go to the album, a link opens in a web view, and a file is saved or opened as the
 * platform allows. Pictures, videos and files run through `submit`, which is handed the checks,
 * the work itself and what to say afterwards. Errors thrown during the work end up in its failure
 * handling, so the steps put their own prefix on the message and throw on.
 */
import { ref } from 'vue'
import { materialKinds, type MaterialRecord } from '@/api/digitalMarketing/material'
import { messageOf } from '@/api/operation'
import { saveToAlbum } from '@/device/album'
import {
  addressOf,
  downloadFile,
  nameIn,
  openFile,
  reachFolder,
  readFile,
  writeFile,
} from '@/device/localFiles'
import { PermissionRefused } from '@/device/permissions'
import { platform } from '@/device/platform'
import { openWebView } from '@/device/webView'
import { useSubmit } from '@/kit/form/useSubmit'
import { toast } from '@/runtime/feedback'
import { usePage } from '@/runtime/usePage'
import type { Check } from '@/utils/checks'
import { picturesOf } from './content'

/**
 * Makes a handler for `catch` that throws again, so the chain stays rejected. With the prefix
 * '保存失败: ', an error saying "disk full" becomes "保存失败: disk full".
 */
const explained = (prefix: string) => (error: unknown) => {
  throw new Error(prefix + messageOf(error, '未知错误'))
}

/** Some Android phones refuse downloads into the public folder, but allow a copy. */
async function copyToDownloads(address: string, name: string) {
  // No folder is named here, unlike in the attempt that failed before, so the file doesn't go
  // straight to the downloads. It is read from there and written to the public folder in a second
  // step.
  const temporary = await downloadFile(address, { name })
  const content = await readFile(temporary).catch(() => Promise.reject(new Error('读取临时文件失败')))
  await reachFolder('downloads').catch(explained('访问下载目录失败: '))
  return writeFile(name, content, 'downloads').catch(explained('保存失败: '))
}

/** Downloads a material: pictures and videos into the album. A link opens instead. */
export function useDownload() {
  const { after, loading, modal } = usePage()
  const { submit } = useSubmit()
  /** In percent, while a video is on its way. */
  const downloadProgress = ref<number>()

  function savePictures(material: MaterialRecord) {
    const pictures = picturesOf(material)
    return submit({
      checks: () => [[!pictures.length, '没有图片可保存']],
      loading: '正在保存图片...',
      async send() {
        // Pictures are saved one after another, and the first failure ends the loop. Those saved
        // before it are not taken back.
        for (const picture of pictures) await saveToAlbum(picture)
      },
      done: '保存完成',
      // A refused permission gets a modal that the user has to close, because he must change a
      // setting himself. Other errors become a plain message.
      failed: error =>
        error instanceof PermissionRefused
          ? modal({ title: '提示', content: '需要授权保存相册权限，请手动开启', showCancel: false })
          : `保存失败: ${messageOf(error)}`,
    })
  }

  const saveVideo = ({ videoUrl = '' }: MaterialRecord) =>
    submit({
      async send() {
        // Zero makes the progress show from the start; a share of 0.256 then becomes 26. `finally`
        // clears it after success and failure alike, before the step into the album begins.
        downloadProgress.value = 0
        const file = await downloadFile(videoUrl, {
          onProgress: share => (downloadProgress.value = Math.round(share * 100)),
        }).finally(() => (downloadProgress.value = undefined))
        // The prefix covers finding the address and saving to the album, but not the download
        // above, whose error keeps its own words.
        await loading('正在保存视频到相册...', async () =>
          saveToAlbum(await addressOf(file), { video: true }),
        ).catch(explained('保存失败: '))
      },
      next: () => toast('视频已保存到相册，可打开相册查看', { duration: 3000 }),
      failed: error => toast(messageOf(error), { duration: 3000 }),
    })

  function saveFile({ fileUrl = '', title }: MaterialRecord) {
    // The title stands in where the address yields no file name.
    const name = nameIn(fileUrl) || title
    const checks = (): Check[] => [[!fileUrl, '文件地址不存在']]
    if (platform() === 'ios')
      return submit({
        checks,
        loading: '正在下载文件...',
        async send() {
          const file = await downloadFile(fileUrl, { name })
          // If the user has moved on to another page during the download, the file waits until
          // this page shows again. Only errors from opening get the prefix.
          await after(0, () => openFile(file)).catch(explained('打开文档失败: '))
        },
        next: () => modal({ title: '打开文档成功', content: '用户可在分享菜单中保存', showCancel: false }),
      })
    const isAndroid = platform() === 'android'
    return submit({
      checks,
      loading: '正在下载文件...',
      // On Android a failed download is followed by an attempt through a copy, while elsewhere the
      // error is passed on. Whichever way succeeds, its file is what `next` receives.
      send: () =>
        downloadFile(fileUrl, { name, folder: 'downloads' }).catch(error =>
          isAndroid ? copyToDownloads(fileUrl, name) : Promise.reject(error),
        ),
      done: isAndroid ? '保存成功' : '下载成功',
      async next(file) {
        if (!isAndroid) return // browsers show their downloads
        const content = `文件 "${file.name}" 已保存到Download目录`
        // The file is saved by now, so a failure to open it gets a toast of its own and doesn't
        // turn the whole download into a failure.
        if (await modal({ title: '下载完成', content, cancelText: '知道了', confirmText: '查看文件' }))
          await openFile(file).catch(error => toast(`打开文档失败: ${messageOf(error, '未知错误')}`))
      },
    })
  }

  // A type without an entry here falls back to the toast in `download`, so a new kind of material
  // needs its way added.
  const ways: Record<number, (material: MaterialRecord) => unknown> = {
    [materialKinds.pictures]: savePictures,
    [materialKinds.video]: saveVideo,
    [materialKinds.link]: ({ linkUrl = '', title }) => openWebView(linkUrl, title),
    [materialKinds.file]: saveFile,
  }
  const download = (material: MaterialRecord) =>
    (ways[material.materialType] ?? (() => toast('图文不可下载！')))(material)
  return { download, downloadProgress }
}
