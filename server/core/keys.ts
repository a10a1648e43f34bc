import { constants, generateKeyPairSync, createPublicKey, privateDecrypt, sign } from 'node:crypto'
import { existsSync, linkSync, mkdirSync, readFileSync, rmSync, writeFileSync } from 'node:fs'
import { memoize } from 'es-toolkit'

// The build that carries the public keys and the back-end that decrypts and signs are often two processes, so the
// keys lie in one fixed place. Each is made when it is needed first.
const folder = '.data'

/** The keys, with their lengths in bits. */
const keys = { password: 1024, link: 2048, update: 2048 }
type Key = keyof typeof keys

/** Makes a key, unless another process is faster: then linking fails, and this process reads the other's key. */
function makeKey(name: Key, path: string) {
  const { privateKey: key } = generateKeyPairSync('rsa', {
    modulusLength: keys[name],
    publicKeyEncoding: { type: 'spki', format: 'pem' },
    privateKeyEncoding: { type: 'pkcs8', format: 'pem' },
  })
  const draft = `${path}.${process.pid}`
  mkdirSync(folder, { recursive: true })
  writeFileSync(draft, key, { mode: 0o600 })
  try {
    linkSync(draft, path)
  } catch (error) {
    if ((error as NodeJS.ErrnoException).code !== 'EEXIST') throw error
  }
  rmSync(draft)
}

const privateKey = memoize((name: Key) => {
  const path = `${folder}/${name}.pem`
  if (!existsSync(path)) makeKey(name, path)
  return readFileSync(path, 'utf8')
})

const publicKey = (name: Key) =>
  createPublicKey(privateKey(name)).export({ type: 'spki', format: 'der' }).toString('base64')

/** Settings of the app's build: the keys with which it encrypts passwords and ids in links, and checks signatures. */
export const publicKeys = () => ({
  VITE_PASSWORD_KEY: publicKey('password'),
  VITE_LINK_KEY: publicKey('link'),
  VITE_UPDATE_KEY: publicKey('update'),
})

/** The signature that proves that a package comes from here. */
export const signPackage = (file: Uint8Array) => sign('sha256', file, privateKey('update')).toString('base64')

/**
 * The text that the app encrypted, or "" for anything else. Node leaves its padding on: 0, 2, random bytes, 0, and then
 * the text.
 */
export function decryptPassword(encrypted: string) {
  const key = { key: privateKey('password'), padding: constants.RSA_NO_PADDING }
  try {
    const padded = privateDecrypt(key, Buffer.from(encrypted, 'base64'))
    const end = padded.indexOf(0, 2)
    return padded[0] === 0 && padded[1] === 2 && end > 0 ? padded.toString('utf8', end + 1) : ''
  } catch {
    return ''
  }
}
