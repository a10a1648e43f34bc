import { generateSsoCode } from '@/api/quillet'
import { QUILLET_SSO_CLIENT } from '@/config'

/** For the knowledge app, or for another web application by its client code. */
export const getSsoCode = (appId = QUILLET_SSO_CLIENT) => generateSsoCode({ appId, clientType: 'APP' })
