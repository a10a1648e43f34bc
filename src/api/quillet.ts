import { get, post } from './operation'

/** The package of the knowledge app, a web application that the app keeps on the phone. */
export interface H5Package {
  version: string
  url: string
  signature?: string
}

export const getLatestH5Info = get<
  { appId: string; envType: 'prod' | 'test' },
  { code: number; data?: { data?: H5Package } }
>('api/auth/uaa/auth/sso/h5/latest')

/** A code that signs the user in to one of the company's web applications, once. */
export const generateSsoCode = post<
  { appId: string; clientType: 'APP' },
  { code: number; data?: { ssoCode?: string }; msg?: string }
>('api/auth/uaa/auth/sso/code/generate')
