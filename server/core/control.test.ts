import { expect, it } from 'vitest'
import { getListByDictCode, getRoles, getVerifyPicture } from '@/api/login'
import { backend, refused } from '@server/testing'
import { cast } from './cast'

const story = (name: string) => ({ headers: { 'x-story': name } })
const control = (name: string, path: string, body = {}) =>
  backend.request(`/test/${path}`, { method: 'POST', body: JSON.stringify(body), ...story(name) })

it('fails calls of one story only, as often as asked', async () => {
  await control('one', 'rules', {
    path: 'getListByDictCode',
    status: 500,
    body: { message: '网络超时' },
    times: 1,
  })
  await getListByDictCode(undefined, story('another'))
  await refused(getListByDictCode(undefined, story('one')), '网络超时')
  await getListByDictCode(undefined, story('one'))
})

it('keeps the puzzles, sessions and clocks of stories apart', async () => {
  const signIn = async (name: string) => {
    const { access_token } = await (await control(name, 'session', cast.serviceAdvisor)).json()
    const headers = { ...story(name).headers, Authorization: `Bearer ${access_token}` }
    return () => getRoles(undefined, { login: false, headers })
  }
  const [one, another] = [await signIn('one'), await signIn('another')]
  await control('one', 'revoke')
  await refused(one(), 101022)
  await another()

  const puzzle = async (name: string) =>
    (await backend.request('/development/puzzle?phone=1', story(name))).json()
  await getVerifyPicture({ username: '1' }, story('one'))
  expect(await puzzle('another')).toEqual({})
  expect(await puzzle('one')).toEqual({ left: expect.any(Number) })
  await control('one', 'clock', { time: new Date(Date.now() + 3_600_000) })
  expect(await puzzle('one')).toEqual({})
})

it("makes a story's demo data by its clock, and forgets its records at its end", async () => {
  const ask = async (name: string, path: string) =>
    (await backend.request(`/development/${path}`, story(name))).text()
  await control('past', 'clock', { time: '2020-05-06T12:00:00' })
  expect(await ask('past', 'approvals')).toContain('2020-05-05')
  expect(await ask('present', 'approvals')).not.toContain('2020-05-05')

  await ask('past', 'release?version=7.7.7')
  expect(await ask('past', 'release')).toContain('7.7.7')
  expect(await ask('present', 'release')).not.toContain('7.7.7')
  await backend.request('/test', { method: 'DELETE', ...story('past') })
  expect(await ask('past', 'release')).not.toContain('7.7.7')
})
