/*
 * Checks the encryption of passwords against a key pair that Node makes for this run, the reuse of
 * a result by `encryptedOnce`, and the form of the digest. `encryptFor` gets the public key as
 * Base64 text, and the private key reads the results back.
 */
import { constants, generateKeyPairSync, privateDecrypt } from 'node:crypto'
import { expect, it, vi } from 'vitest'
import { encryptedOnce, encryptFor, password } from './encrypt'

const { publicKey, privateKey } = generateKeyPairSync('rsa', { modulusLength: 1024 })
const encrypt = encryptFor(publicKey.export({ type: 'spki', format: 'der' }).toString('base64'))

/** Removes the padding itself, since Node refuses to. */
function decrypt(text: string) {
  const block = privateDecrypt(
    { key: privateKey, padding: constants.RSA_NO_PADDING },
    Buffer.from(text, 'base64'),
  )
  expect([...block.subarray(0, 2)]).toEqual([0, 2])
  // The block is 0, 2, random bytes other than 0, a 0, and then the message. The search starts at
  // 2 because the first byte is a 0 too.
  return block.subarray(block.indexOf(0, 2) + 1).toString()
}

it('encrypts a password so that only the private key reads it, each time anew', async () => {
  // The random padding makes the two results differ, though the password is the same.
  const [first, second] = [await encrypt('密码 Pa55!'), await encrypt('密码 Pa55!')]
  expect(first).not.toBe(second)
  expect([first, second].map(decrypt)).toEqual(['密码 Pa55!', '密码 Pa55!'])
})

it('rejects instead of sending what is not encrypted', async () => {
  await expect(encrypt('')).rejects.toThrow('invalid input')
  await expect(encryptFor('')('no key')).rejects.toThrow(TypeError)
  await expect(encryptFor('AAAA')('not a key')).rejects.toThrow('encryption failed')
})

it('keeps what it has sent once, but not that its library did not load', async () => {
  // Only the first call fails, so the next one shows whether the failure was kept.
  vi.spyOn(password, 'RSA').mockRejectedValueOnce(new Error('offline'))
  const again = encryptedOnce('Pa55word')
  await expect(again()).rejects.toThrow('offline')
  // Two separate encryptions would differ, so equal texts prove that the result was kept.
  expect(await again()).toBe(await again())
})

it('gives the digest in Base64', async () => {
  expect(await password.MD5('')).toBe('1B2M2Y8AsgTpgAmY7PhCfg==')
  // The 16 bytes of an MD5 digest take 24 characters in Base64, whatever the length of the input.
  expect(await password.MD5('密码')).toHaveLength(24)
})
