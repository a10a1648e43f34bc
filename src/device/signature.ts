import { decodeBase64 } from './base64'

const algorithm = { name: 'RSASSA-PKCS1-v1_5', hash: 'SHA-256' }

/** Whether the owner of the key has signed this file, by SHA-256 with RSA. Signature and key are Base64. */
export async function isSigned(file: Uint8Array<ArrayBuffer>, signature: string, publicKey: string) {
  try {
    const key = await crypto.subtle.importKey('spki', decodeBase64(publicKey), algorithm, false, ['verify'])
    return await crypto.subtle.verify(algorithm, key, decodeBase64(signature), file)
  } catch {
    return false
  }
}
