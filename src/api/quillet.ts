import { get, ok200, post } from './operation'

/** The package of the knowledge app, a web application that the app keeps on the phone. */
export interface H5Package {
  version: string
  url: string
  signature?: string
}

export const getLatestH5Info = get<
  { appId: string; envType: 'prod' | 'test' },
  { data?: H5Package } | undefined
>('api/auth/uaa/auth/sso/h5/latest', ok200)

/** A code that signs the user in to one of the company's web applications, once. */
export const generateSsoCode = post<{ appId: string; clientType: 'APP' }, { ssoCode?: string } | undefined>(
  'api/auth/uaa/auth/sso/code/generate',
  ok200,
)
