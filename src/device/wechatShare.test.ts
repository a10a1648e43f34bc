import { expect, it } from 'vitest'
import { childView } from '@/runtime/childView'
import { shareToWechat } from './wechatShare'

it('shares a link card only if it leads to a web page', async () => {
  const card = { title: 'KT500 牵引车', scene: 'WXSceneSession' } as const
  await expect(shareToWechat({ ...card, link: 'javascript:alert(1)' })).rejects.toThrow('分享失败')
  expect(childView.value).toBeUndefined()
  await shareToWechat({
    ...card,
    link: 'https://korvel.example/kt500',
    picture: 'https://korvel.example/a.png',
  })
  expect(childView.value).toEqual({ address: 'https://korvel.example/kt500', title: card.title })
  childView.value = undefined
})
