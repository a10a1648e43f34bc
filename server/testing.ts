import { AsyncLocalStorage } from 'node:async_hooks'
import { once } from 'node:events'
import { createServer } from 'node:http'
import type { AddressInfo } from 'node:net'
import { flushPromises } from '@vue/test-utils'
import { isPlainObject } from 'es-toolkit'
import { expect, onTestFinished, vi } from 'vitest'
import { WebSocket } from 'ws'
import { appSendPin, authPushCid, getVerifyPicture, type PinPurpose, type TokenAnswer } from '@/api/login'
import { myTodoList, type TodoQueryType } from '@/api/office/myTodo'
import type { Poi } from '@/api/mapService'
import type { PushMessage } from '@/device/push'
import { setTransport } from '@/api/operation'
import type { Http, HttpRequest } from '@/device/http'
import { createRequest } from '@/request'
import { useUserStore } from '@/store/modules/user'
import { acceptSocket, createBackend } from './app'
import { openTasks, type Decision, type Operation } from './core/approvalFlow'
import { decide, waitingApprovals } from './core/approvals'
import type { Actor } from './core/cast'
import type { Stored } from './core/database'
import { perDataSet } from './core/dataSet'
import { members, type Member } from './core/people'
import { newSecret } from './core/secret'
import { tokenFor } from './shell/answers'

/** The local back-end in this process. */
export const backend = createBackend({ withControl: true })

let underWay = 0

/**
 * Waits until all requests are answered and the page has taken the answers in. Call it before expecting that something
 * doesn't show.
 */
export async function allAnswered() {
  await flushPromises()
  await vi.waitUntil(() => !underWay)
  await flushPromises()
}

/** The member whose token a call carries, in place of the app's own. */
const caller = new AsyncLocalStorage<{ memberId: number; token: string }>()
export const callerId = () => caller.getStore()!.memberId

/**
 * The app's way to the back-end. Each write is sent twice with the same key, as after a lost answer, so every test also
 * checks that nothing is stored twice.
 */
export const http: Http = async (url, { method, headers, body }) => {
  const { pathname, search } = new URL(url, 'http://localhost')
  const path = pathname.replace(/^\/\w+ApiPrefix/, '') + search
  const { token } = caller.getStore() ?? {}
  const sent: Record<string, string> = { ...headers }
  if (token) sent.Authorization = `Bearer ${token}`
  if (token && method !== 'GET') sent['Idempotency-Key'] ??= newSecret()
  const send = async () => backend.request(path, { method, headers: sent, body })
  underWay++
  try {
    const answer = await send()
    return answer.ok && sent['Idempotency-Key'] ? await send() : answer
  } finally {
    underWay--
  }
}

// Operations that a test or its page calls reach the real handlers through the app's own code for requests.
setTransport(createRequest(http))

/** Holds requests up or answers them in the handlers' place, until the test ends. */
export function intercept(
  answer: (url: string, call: HttpRequest) => Promise<Response | void> | Response | void,
) {
  setTransport(createRequest(async (url, call) => (await answer(url, call)) ?? http(url, call)))
  onTestFinished(() => setTransport(createRequest(http)))
}

/** Answers the app's questions to the map service: with these places, or from the back-end in this process. */
export const playMap = (pois?: Partial<Poi>[]) =>
  vi
    .spyOn(globalThis, 'fetch')
    .mockImplementation(async (address, request) =>
      pois ? Response.json({ pois }) : http(String(address), request as HttpRequest),
    )

/** The servers write null for these fields, wherever they could stand. */
export function leaveNull(...fields: string[]) {
  const nothing = Object.fromEntries(fields.map(field => [field, null]))
  intercept(async (url, call) => {
    const answer = await http(url, call)
    if (!answer.headers.get('Content-Type')?.includes('json')) return answer
    return Response.json(
      JSON.parse(await answer.text(), (_, value) =>
        isPlainObject(value) ? { ...value, ...nothing } : value,
      ),
      answer,
    )
  })
}

/** The next answer from such an address gets lost, after the server has handled the request. */
export function loseAnswer(address: RegExp) {
  let isDown = true
  intercept(async (url, call) => {
    if (!isDown || !address.test(url)) return
    isDown = false
    await http(url, call)
    throw new TypeError('Failed to fetch')
  })
}

/** Holds requests to such an address up until the test calls the returned function. */
export function holdUp(address = /^/) {
  let goOn!: () => void
  const held = new Promise<void>(resolve => (goOn = resolve))
  intercept(url => (address.test(url) ? held : undefined))
  return goOn
}

/** The server fails at such an address, at most so many times, until the test ends or calls the returned function. */
export function breakDown(address = /^/, times = Infinity) {
  intercept(url => (address.test(url) && times-- > 0 ? new Response('{}', { status: 500 }) : undefined))
  return () => (times = 0)
}

/**
 * Signs one of the cast in, to call operations as this person: `const chen = person(cast.salesperson)`, then `await
 * chen(newVisitDetail, { id })`. `session` is the answer to the sign-in. All tests of a file can share a person.
 */
export function person(actor: Pick<Actor, 'memberId'>) {
  const member = () => members.get(actor.memberId)!
  const session = perDataSet(`session ${newSecret()}`, () => tokenFor(member()))
  session() // a later test has fresh data, and signs in again
  const call = <Call extends (...all: any[]) => Promise<any>>(
    operation: Call,
    ...[params, options]: Parameters<Call>
  ) =>
    caller.run({ memberId: actor.memberId, token: session().access_token }, () =>
      operation(params, { ...options, login: false }),
    ) as ReturnType<Call>
  return Object.defineProperties(call, {
    session: { get: session },
    member: { get: member },
  }) as typeof call & {
    session: TokenAnswer
    member: Stored<Member>
  }
}

/** The message with which the back-end refuses the call, or "taken". */
export const refusal = (call: Promise<unknown>): Promise<string> =>
  call.then(
    () => 'taken',
    error => error.message,
  )

/** Expects that the back-end refuses the call with this message or code. */
export const refused = (call: Promise<unknown>, reason: string | RegExp | number) =>
  expect(call).rejects.toMatchObject(
    typeof reason === 'number'
      ? { code: reason }
      : { message: typeof reason === 'string' ? reason : expect.stringMatching(reason) },
  )

/** A person's to-dos, or only those with this number, name or part of a title. */
export const todosOf = async (
  who: ReturnType<typeof person>,
  condition = '',
  queryType: TodoQueryType = 'MY_PENDING',
) => (await who(myTodoList, { queryType, condition, pageNum: 1, pageSize: 999 })).list

/** Signs one of the cast in to the app, as the user of the page under test. */
export async function signInAs(actor: Pick<Actor, 'memberId'>) {
  const { session, member } = person(actor)
  const user = useUserStore()
  user.SET_TOKEN(session.access_token)
  user.SET_USER_DATA(session.additional_user)
  await Promise.all([user.loadEmployee(), user.getRoleList()])
  return member
}

const ask = async (path: string) => (await backend.request(`/development/${path}`)).json()

export async function lastPin(phone: string): Promise<string> {
  const messages: { to: string; text: string }[] = await ask('outbox.json')
  return messages.find(({ to }) => to.endsWith(phone))!.text.match(/\d{4,}/)![0]
}

/** Where the piece of a phone's latest slide puzzle belongs. */
export const puzzleAnswer = async (phone: string): Promise<number> =>
  (await ask(`puzzle?phone=${phone}`)).left

/** Gets a new slide puzzle, and returns the answer to it, or one that is so many pixels off. */
export async function slide(phone: string, off = 0) {
  await getVerifyPicture({ username: phone })
  return (await puzzleAnswer(phone)) + off
}

export async function requestPin(optType: PinPurpose, phone: string) {
  const checkCode = await slide(phone)
  await appSendPin({ phone, nationCode: '+86', length: 4, type: 0, checkCode, optType })
  return lastPin(phone)
}

/** Decides the latest waiting request with this in its title, as one of those who are asked. */
export function decideApproval(title: string, operation: Operation = 'completion', decision?: Decision) {
  const approval = waitingApprovals().find(one => one.title.includes(title))!
  return decide(approval.id, openTasks(approval)[0].account, operation, decision)
}

let sockets: Promise<void> | undefined

/** Lets the app's sockets reach this back-end, until the test ends. */
export const openSockets = () => (sockets ??= listen())

async function listen() {
  const server = createServer().on('upgrade', acceptSocket).listen(0)
  await once(server, 'listening')
  const { port } = server.address() as AddressInfo
  const local = (address: string) => address.replace(/^ws:\/\/[^/]+\/\w+/, `ws://localhost:${port}`)
  vi.stubGlobal(
    'WebSocket',
    class extends WebSocket {
      constructor(address: string) {
        super(local(address))
      }
    },
  )
  onTestFinished(() => {
    vi.unstubAllGlobals()
    server.close()
    sockets = undefined
  })
}

/** The push messages that the person's phone shows from now on, as their texts or what `read` returns. */
export async function phoneOf(
  who: ReturnType<typeof person>,
  read = ({ content = '' }: PushMessage) => content,
) {
  await openSockets()
  const cid = `phone-${who.member.id}`
  await who(authPushCid, { cid, platform: 'android' })
  const pushes: string[] = []
  const phone = new globalThis.WebSocket('ws://localhost/shopApiPrefix/push')
  onTestFinished(() => phone.close())
  phone.addEventListener('message', ({ data }) => pushes.push(read(JSON.parse(data))))
  await new Promise(resolve => phone.addEventListener('open', resolve))
  phone.send(cid)
  const test = `/development/push?memberId=${who.member.id}`
  await expect.poll(async () => (await backend.request(test)).text()).toContain('已送达 1 台手机')
  return pushes
}
