import { SignInWithApple } from '@capacitor-community/apple-sign-in'
import { isProduction, onPhone, simulation } from './platform'

interface AppleIdentity {
  openId: string
  /** The proof for the server, signed by Apple. */
  identityToken: string
  /** Only known when the user agrees for the first time. */
  fullName: { familyName?: string; givenName?: string }
}

async function askPhone(): Promise<AppleIdentity> {
  // Only a web page needs the client and the address.
  const { response } = await SignInWithApple.authorize({ scopes: 'name', clientId: '', redirectURI: '' })
  const { user, identityToken, familyName, givenName } = response
  return {
    openId: user ?? '',
    identityToken,
    fullName: { familyName: familyName ?? '', givenName: givenName ?? '' },
  }
}

/** In development, the local back-end replaces Apple. */
async function askBackend(): Promise<AppleIdentity> {
  const { apple = 'demo-apple-new' } = simulation()
  const answer = await fetch(`${import.meta.env.VITE_SERVER_URL}development/apple?openId=${apple}`)
  if (!answer.ok) throw new Error('Apple knows nobody')
  return answer.json()
}

/** Signs in with Apple. Rejects if the user declines. */
export const appleSignIn = isProduction || onPhone ? askPhone : askBackend
