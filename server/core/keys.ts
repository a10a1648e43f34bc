import { constants, generateKeyPairSync, createPublicKey, privateDecrypt } from 'node:crypto'
import { existsSync, linkSync, mkdirSync, readFileSync, rmSync, writeFileSync } from 'node:fs'

// The build that carries the public keys and the back-end that decrypts are often two processes, so the keys
// lie in one fixed place. They are made at the first start.
const folder = '.data'
const path = `${folder}/keys.json`

interface Keys {
  password: string
  link: string
}

const newKey = (modulusLength: number) =>
  generateKeyPairSync('rsa', {
    modulusLength,
    publicKeyEncoding: { type: 'spki', format: 'pem' },
    privateKeyEncoding: { type: 'pkcs8', format: 'pem' },
  }).privateKey

/** Linking fails when another process was faster: then its keys are the ones. */
function makeKeys() {
  const draft = `${path}.${process.pid}`
  mkdirSync(folder, { recursive: true })
  writeFileSync(draft, JSON.stringify({ password: newKey(1024), link: newKey(2048) }), { mode: 0o600 })
  try {
    linkSync(draft, path)
  } catch (error) {
    if ((error as NodeJS.ErrnoException).code !== 'EEXIST') throw error
  }
  rmSync(draft)
}

let known: Keys | undefined

function keys() {
  if (known) return known
  if (!existsSync(path)) makeKeys()
  return (known = JSON.parse(readFileSync(path, 'utf8')) as Keys)
}

const publicKey = (name: keyof Keys) =>
  createPublicKey(keys()[name]).export({ type: 'spki', format: 'der' }).toString('base64')

/** What the app encrypts with, as settings of its build. */
export const publicKeys = () => ({
  VITE_PASSWORD_KEY: publicKey('password'),
  VITE_LINK_KEY: publicKey('link'),
})

/**
 * The text that the app encrypted, or "" for anything else. Node no longer takes this padding off by itself:
 * 0, 2, random bytes, 0, and then the text.
 */
export function decryptPassword(encrypted: string) {
  const key = { key: keys().password, padding: constants.RSA_NO_PADDING }
  try {
    const padded = privateDecrypt(key, Buffer.from(encrypted, 'base64'))
    const end = padded.indexOf(0, 2)
    return padded[0] === 0 && padded[1] === 2 && end > 0 ? padded.toString('utf8', end + 1) : ''
  } catch {
    return ''
  }
}
