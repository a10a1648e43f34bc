import { LINK_KEY, PASSWORD_KEY } from '@/config'
import { loadedOnce } from './loadedOnce'

/** Encrypts a text for the owner of the private key. The result differs each time. */
export const encryptFor = (publicKey: string) => async (text: string) => {
  if (!text) throw new Error('invalid input')
  const { JSEncrypt } = await import('jsencrypt')
  const rsa = new JSEncrypt()
  rsa.setPublicKey(publicKey)
  // Without a key, the library would create one.
  const encrypted = publicKey && rsa.encrypt(text)
  if (!encrypted) throw new TypeError('encryption failed') // the build lacks a key, so the message is for developers
  return encrypted
}

export const password = {
  RSA: encryptFor(PASSWORD_KEY),
  /** The digest of a payment password, in Base64. */
  MD5: async (text: string) => (await import('js-md5')).md5.base64(text),
}

/** Encrypts a password only once, so that the server recognises a request that is sent again. */
export const encryptedOnce = (text: string) => loadedOnce(() => password.RSA(text))

/** For the user's id in the address of the customer service. */
export const link = { RSA: encryptFor(LINK_KEY) }
