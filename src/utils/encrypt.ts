import { LINK_KEY, PASSWORD_KEY } from '@/config'
import { loadedOnce } from './loadedOnce'

/** Encrypts for the owner of the private key. Each call gives another text. */
export const encryptFor = (publicKey: string) => async (text: string) => {
  if (!text) throw new Error('invalid input')
  const { JSEncrypt } = await import('jsencrypt')
  const rsa = new JSEncrypt()
  rsa.setPublicKey(publicKey)
  // Without a key the library would make up one of its own.
  const encrypted = publicKey && rsa.encrypt(text)
  if (!encrypted) throw new TypeError('encryption failed') // the build lacks a key: nothing for users to read
  return encrypted
}

export const password = {
  RSA: encryptFor(PASSWORD_KEY),
  /** The digest in Base64, not in hexadecimal. */
  MD5: async (text: string) => (await import('js-md5')).md5.base64(text),
}

/** Encrypts a password once: after a lost answer the next tap sends the very same, which the server knows again. */
export const encryptedOnce = (text: string) => loadedOnce(() => password.RSA(text))

export const link = { RSA: encryptFor(LINK_KEY) }
