import { childView } from '@/runtime/childView'
import { nativePlugin } from './nativePlugin'
import { onPhone, simulation } from './platform'

interface MiniProgram {
  /** The program's account in WeChat. */
  id: string
  path: string
}

const onWechat = async (program: MiniProgram) =>
  (await nativePlugin('wechat').call('openMiniProgram', JSON.stringify(program))) !== 'missing'

/** Shows the program's id and path in a browser. */
export async function showMiniProgram({ id, path }: MiniProgram) {
  const { miniProgram } = simulation()
  if (miniProgram === 'failed') throw new Error('no answer from the phone')
  if (miniProgram === 'missing') return false
  const address = `data:text/plain;charset=utf-8,${encodeURIComponent(`${id}\n${path}`)}`
  childView.value = { address, title: '微信小程序' }
  return true
}

/** Opens a mini program in WeChat. Returns false on a phone without WeChat. */
export const openMiniProgram: (program: MiniProgram) => Promise<boolean> = onPhone
  ? onWechat
  : showMiniProgram
