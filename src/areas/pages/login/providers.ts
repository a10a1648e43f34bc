import type { Component } from 'vue'
import { appleAuth, clientTag, wechatAuth, type TokenAnswer } from '@/api/login'
import { appleSignIn } from '@/device/appleSignIn'
import { wechatSignIn } from '@/device/wechatSignIn'
import { t } from '@/locale'
import type { Tone } from '@/runtime/pages'
import IconApple from '~icons/lucide/apple'
import IconWechat from '~icons/lucide/message-circle'
import { lastOrgId } from './organisationChoice'

/** How a sign-in page shows a way to sign in. */
export interface MethodLook {
  label: () => string
  icon: Component
  tone: Tone
}

/** Another company that can sign the user in. */
export interface Provider extends MethodLook {
  /** The name of this company in an `Identity`. */
  loginType: 'weixin' | 'apple'
  failure: () => string
  /** Asks the user, and returns the request that signs him in. */
  authorise: () => Promise<{ openid: string; signIn: () => Promise<TokenAnswer | undefined> }>
}

const wechat: Provider = {
  loginType: 'weixin',
  label: () => t('login.wechatLogin'),
  icon: IconWechat,
  tone: 'green',
  failure: () => t('login.wechatLoginError'),
  async authorise() {
    const { openid, access_token: accessToken, expires_in, refresh_token } = await wechatSignIn()
    const identity = { accessToken, expiresIn: expires_in, openid, refreshToken: refresh_token }
    return { openid, signIn: () => wechatAuth({ ...identity, clientTag, orgId: lastOrgId() }) }
  },
}

const apple: Provider = {
  loginType: 'apple',
  label: () => t('login.appleLogin'),
  icon: IconApple,
  tone: 'grey',
  failure: () => t('login.appleLoginError'),
  async authorise() {
    const { openId: openid, identityToken, fullName } = await appleSignIn()
    const nickName = `${fullName.familyName ?? ''}${fullName.givenName ?? ''}`
    const identity = { loginType: 1, openid, identityToken, nickName } as const
    return { openid, signIn: () => appleAuth({ ...identity, clientTag, orgId: lastOrgId() }) }
  },
}

export const providersOn = { android: [wechat], ios: [wechat, apple], web: [] }

/** The buttons on the carrier's page, in their order. */
export const carrierButtonsOn = {
  android: ['password', 'weixin'],
  ios: ['apple', 'password', 'weixin'],
  web: [],
}
