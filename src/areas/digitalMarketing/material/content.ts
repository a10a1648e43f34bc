import { getMaterialDetailByCode, materialKinds, type MaterialRecord } from '@/api/digitalMarketing/material'
import { SERVER_URL, webAddress } from '@/config'
import { shareToWechat } from '@/device/wechatShare'
import { useRecord } from '@/kit/page/useRecord'
import { toast } from '@/runtime/feedback'
import { readList } from '@/utils/json'

export const picturesOf = ({ materialType, pictureUrl }: MaterialRecord) =>
  materialType === materialKinds.pictures ? readList<string>(pictureUrl) : []

export const useMaterial = (materialCode = '') =>
  useRecord(() => materialCode && getMaterialDetailByCode({ materialCode }), { failed: false })

export const encodedAddress = (address = '') =>
  btoa(String.fromCharCode(...new TextEncoder().encode(address)))

export const onlinePreview = (encoded: string) =>
  new URL(`${SERVER_URL}preview/onlinePreview?url=${encodeURIComponent(encoded)}`, location.href).href

export function shareLinkOf({ materialType, code, linkUrl = '', fileUrl }: MaterialRecord) {
  if (materialType === materialKinds.link) return linkUrl
  if (materialType === materialKinds.file) return onlinePreview(encodedAddress(fileUrl))
  return webAddress('/digitalMarketing/material/share', { code })
}

export const shareCard = (title: string, link: string, picture?: string) =>
  shareToWechat({ scene: 'WXSceneSession', title, link, picture }).catch(() => toast('分享失败'))

export interface Paragraph {
  type: 'img' | 'link' | 'text'
  address: string
  text: string
}

/** Reads the paragraphs of a rich text. Text outside of paragraphs, or beside a paragraph's first link, is dropped. */
export const paragraphsIn = (richText?: string | null) =>
  [...(richText ?? '').matchAll(/<p(?:\s[^>]*)?>(.*?)<\/p>/gis)].flatMap(([, markup]): Paragraph[] => {
    const { body } = new DOMParser().parseFromString(markup, 'text/html')
    const text = body.textContent.trim()
    const picture = !text && body.querySelector('body > img[src]:only-child')
    if (picture) return [{ type: 'img', address: picture.getAttribute('src')!, text }]
    const link = body.querySelector('a[href]')
    if (link) return [{ type: 'link', address: link.getAttribute('href')!, text: link.textContent.trim() }]
    return text ? [{ type: 'text', address: '', text }] : []
  })
