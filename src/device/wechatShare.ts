import { childView } from '@/runtime/childView'
import { nativePlugin } from './nativePlugin'
import { onPhone } from './platform'

interface SharedPicture {
  title: string
  /** As a data URL. */
  picture: string
  /** To one chat, or to all of the user's friends. */
  scene: 'WXSceneSession' | 'WXSceneTimeline'
}

const onWechat = async (share: SharedPicture) => {
  await nativePlugin('wechat').call('sharePicture', JSON.stringify(share))
}

/** Shows what WeChat would get. */
const show = async ({ picture, title }: SharedPicture) => void (childView.value = { address: picture, title })

export const shareToWechat: (share: SharedPicture) => Promise<void> = onPhone ? onWechat : show
