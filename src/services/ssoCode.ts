import { generateSsoCode } from '@/api/quillet'
import { QUILLET_SSO_CLIENT } from '@/config'

/** Returns a code to sign in to the knowledge app, or to another web application by its client id. */
export const getSsoCode = (appId = QUILLET_SSO_CLIENT) => generateSsoCode({ appId, clientType: 'APP' })
