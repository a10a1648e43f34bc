import { childView } from '@/runtime/childView'
import { nativePlugin } from './nativePlugin'
import { onPhone, simulation } from './platform'
import { untilBack } from './untilBack'

interface Share {
  title: string
  /** To one chat, or to all friends. */
  scene: 'WXSceneSession' | 'WXSceneTimeline'
}
interface SharedPicture extends Share {
  /** A data URL. */
  picture: string
}
/** A card that leads to a web page. `webAddress` returns the address of an app page. */
interface SharedLink extends Share {
  link: string
  summary?: string
  /** The address of the card's picture. Otherwise it shows the app's icon. */
  picture?: string
}

/** Shares a picture or a link in WeChat. Rejects if that fails. A browser shows what would be shared. */
export async function shareToWechat(share: SharedPicture | SharedLink) {
  const isLink = 'link' in share
  if (isLink && !/^https?:/i.test(share.link)) throw new Error('分享失败')
  const method = isLink ? 'shareLink' : 'sharePicture'
  if (onPhone) await untilBack(nativePlugin('wechat').call(method, JSON.stringify(share)), 3)
  else if (simulation().miniProgram) throw new Error('分享失败')
  else childView.value = { address: isLink ? share.link : share.picture, title: share.title }
}
