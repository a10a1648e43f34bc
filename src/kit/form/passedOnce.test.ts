import { expect, it } from 'vitest'
import { passedOnce } from './passedOnce'

it('asks again after a refusal and for another input, and not for what has passed', async () => {
  const asked: string[] = []
  let input = ''
  const check = passedOnce(
    () => input,
    async () => asked.push(input) > 1,
  )
  for (input of ['a', 'a', 'a', 'b', 'b']) await check()
  expect(asked).toEqual(['a', 'a', 'b'])
})
