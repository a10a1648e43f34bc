/*
 * Checks that a flood of failures for other names cannot push one name's failure count out of the
 * store.
 */
import { expect, it } from 'vitest'
import { checkSecret } from './wrongSecrets'

it("keeps a name's pause however many others fail meanwhile", () => {
  const fail = (name: string) => expect(() => checkSecret(name, () => false, '不对')).toThrow('不对')
  for (let tries = 0; tries < 5; tries++) fail('mine')
  // More than a thousand new keys.
  for (let other = 0; other < 1001; other++) fail(`other ${other}`)
  expect(() => checkSecret('mine', () => true, '不对')).toThrow('错误次数过多')
})
