import { once } from 'node:events'
import { createServer } from 'node:http'
import { connect, type AddressInfo } from 'node:net'
import { describe, expect, it, onTestFinished, vi } from 'vitest'
import { allOf, anybody, anyOf, factory, signedIn, stations, withRole } from '@/api/audience'
import { del, get, post, refusalOf, type Paging } from '@/api/operation'
import { acceptSocket, createBackend } from '@server/app'
import { intercept, person, refused } from '@server/testing'
import { cast } from './cast'
import { collection } from './database'
import { pageOf } from './lists'
import { steps, visible } from './records'
import { Refusal, refuseUnless } from './refusal'
import { serve } from './serve'

interface Part {
  no: string
  parts?: Part[]
}

interface Order {
  count: number
  name: string
  kind?: 1 | 2
  urgent?: boolean
  remark?: string
  ownerId?: number | null
  tags?: string[]
  part?: Part
  prices?: Record<string, number>
  to?: { phone: string } | { phone: string; name: string }
}

const open = { login: false }
const echo = post<Order, unknown>('test/echo', open)
const echoQuery = get<Order, unknown>('test/echo/{name}', open)
const echoForm = del<Order, unknown>('test/echo', { ...open, form: true })
const echoList = post<number[], unknown>('test/list', { ...open, megabytes: 2 })
let taken: unknown
for (const operation of [echo, echoQuery, echoForm]) serve(operation, anybody, params => (taken = params))
serve(echoList, anybody, params => params.slice(0, 3))

const manage = post('test/manage')
serve(manage, anyOf(stations, allOf(factory, withRole('区域经理'))), () => {})

const notes = collection<{ memberId: number; status: 'DRAFT' | 'SENT' }>('testNotes')
const mine = visible(notes, '便签', (note, { member }) => note.memberId === member.id)
const step = steps(notes, 'status', { send: [['DRAFT'], 'SENT'] })

const write = post<{ text: string }, number>('test/write', { okCode: 0 })
const send = post<{ id: number }>('test/send', { okCode: 0 })
const list = get<Paging, { list: number[]; total: number }>('test/notes', {
  okCode: 1,
  paging: ['page', 'size'],
})
const flat = get<void, { url: string }>('test/flat', { ...open, okCode: 0, flat: true })

interface Receipt {
  lines: { name: string; /** @extra */ isOwn?: boolean; notes?: string[] }[]
  remark?: string | null
}
const receipt = post<Receipt, Receipt>('test/receipt', { ...open, okCode: 0 })
serve(receipt, anybody, given => {
  taken = given
  return { lines: [{ name: 'b', isOwn: true, notes: [] }], remark: null }
})

interface Move {
  id: number
  orderIds: number[]
}
const move = post<Move, Move>('test/move', open)
serve(move, anybody, given => {
  refuseUnless(given.id !== 5, '订单不存在', 40902)
  return (taken = given) as Move
})

/** @extra in test, api/elsewhere */
const guesses = { guess: post('test/guess', open) }
serve(guesses.guess, anybody, () => {})
/** @extra in api/elsewhere */
const countLines = post<Receipt, number>('test/lines', open)
serve(countLines, anybody, ({ lines }) => lines.length)

serve(write, signedIn, ({ text }, { member }) => {
  const { id } = notes.insert({ memberId: member.id, status: 'DRAFT' })
  refuseUnless(text, '请输入内容')
  if (text === 'long') throw new Refusal('内容过长', 91101)
  return id
})
serve(send, signedIn, ({ id }, call) => void step.send(mine(call).need(id)))
serve(list, signedIn, (page, call) => pageOf(mine(call).all(), page, ({ id }) => id))
serve(flat, anybody, () => ({ url: 'a' }))

/** Lets calls reach the handlers above, and returns the addresses and answers of all calls. */
function connectApp() {
  const app = createBackend()
  const wire: { url: string; body: unknown }[] = []
  intercept(async (url, { method, headers, body }) => {
    const answer = await app.request(url.replace('/shopApiPrefix', ''), { method, headers, body })
    wire.push({ url, body: JSON.parse((await answer.clone().text()) || 'null') })
    return answer
  })
  return { app, wire }
}

const as = (actor: Parameters<typeof person>[0]) => ({
  login: false,
  headers: { Authorization: `Bearer ${person(actor).session.access_token}` },
})

describe('what a handler is given', () => {
  const order = { count: 1, name: 'a' }

  it.each([
    [
      'numbers as texts and the reverse',
      { count: '2.5', name: 7, kind: '2' },
      { count: 2.5, name: '7', kind: 2 },
    ],
    ['undeclared fields', { id: 5, part: { no: 'x', id: 6 } }, { part: { no: 'x' } }],
    ['nothing for what is optional', { kind: '', urgent: null, remark: null, tags: '' }, {}],
    ['nothing where the type holds it', { remark: '', ownerId: null }, { remark: '', ownerId: null }],
    [
      'a type that holds itself',
      { part: { no: 1, parts: [{ no: 2, x: 0 }] } },
      { part: { no: '1', parts: [{ no: '2' }] } },
    ],
    ['a record of any keys', { prices: { a: '1' } }, { prices: { a: 1 } }],
    ['the fuller of two records', { to: { phone: '110', name: 'b' } }, { to: { phone: '110', name: 'b' } }],
  ])('takes %s', async (_, sent, given) => {
    connectApp()
    await echo({ ...order, ...sent } as Order)
    expect(taken).toEqual({ ...order, ...given })
  })

  it.each([
    '',
    '0571-88886666-12',
    '（0571）88886666转12',
    '+49 (30) 123456',
    '137****8000',
    '\u202D13705700000\u202C',
  ])('takes "%s" for a phone number', async phone => {
    connectApp()
    expect(await echo({ ...order, to: { phone } })).toMatchObject({ to: { phone } })
  })

  it.each([
    ['a missing field', { name: undefined }, '参数 name 不能为空'],
    ['nothing for a number', { count: '' }, '参数 count 应为数字'],
    ['a record for a text', { name: {} }, '参数 name 应为文本'],
    ['an unknown code', { kind: 3 }, '参数 kind 的值不正确'],
    ['a text for a list', { tags: 'a,b' }, '参数 tags 应为列表'],
    [
      'a wrong type deep inside',
      { part: { no: 'x', parts: [{ no: [] }] } },
      '参数 part.parts[0].no 应为文本',
    ],
    ['more than a megabyte', { remark: 'x'.repeat(1_100_000) }, '请求内容不能超过1MB'],
    ['an endless text', { remark: 'x'.repeat(20_001) }, '内容不能超过20000字'],
    ['an endless number', { count: 1e308 }, '参数 count 应为数字'],
    ['a mileage beyond any truck', { prices: { mileage: 1e9 } }, '里程数过大'],
    ['a price beyond any truck', { prices: { unitPrice: 1e12 } }, '数值过大'],
    ['a day that its month lacks', { remark: '2026-02-31' }, '日期不正确'],
    ['a day at the end of time', { remark: '9999-12-31 23:59:59' }, '日期不正确'],
    ['a name for a phone number', { to: { phone: '找张三' } }, '请输入正确的电话号码'],
  ])('refuses %s', async (_, sent, message) => {
    connectApp()
    await refused(echo({ ...order, ...sent } as Order), message)
  })

  it('reads queries, paths, forms and lists by their types', async () => {
    const { app, wire } = connectApp()
    const full = { count: 3, name: '甲 &', kind: 1 as const, urgent: false, tags: ['a', 'b'] }
    expect(await echoQuery(full)).toEqual(full)
    expect(wire[0].url).toMatch(/echo\/%E7%94%B2%20%26\?count=3&kind=1&urgent=false&tags=a%2Cb$/)
    expect(await echoForm(full)).toEqual(full)
    expect(await echoList(['1', 2] as number[])).toEqual([1, 2])
    expect(await echoList(Array(600_000).fill(1))).toEqual([1, 1, 1])
    expect((await app.request('/test/echo', { method: 'POST', body: '{"count":' })).status).toBe(400)
  })

  it.each(['storage', 'm/api/auth/exchange'])('reads no endless body at %s either', async path => {
    const body = new Uint8Array(52 * 1024 * 1024)
    expect((await connectApp().app.request(path, { method: 'POST', body })).status).toBe(413)
  })
})

it('serves only the audience', async () => {
  connectApp()
  await manage(undefined, as(cast.provinceManager))
  await manage(undefined, as(cast.serviceAdvisor))
  await refused(manage(undefined, as(cast.salesperson)), 403)
  await refused(manage(undefined, open), 101022)
})

it('refuses a second handler for a path, however its gaps are named', () => {
  expect(() => serve(get('/test/echo/{id}?x=1'), anybody, () => {})).toThrow('declared twice')
})

describe('envelopes', () => {
  it('travel as declared, unseen by caller and handler', async () => {
    const { wire } = connectApp()
    const me = as(cast.salesperson)
    await write({ text: 'a' }, me)
    const second = await write({ text: 'b' }, me)
    const page = { list: [second], total: 2 }
    expect(await list({ pageNum: 2, pageSize: 1 }, me)).toEqual(page)
    expect(wire.at(-1)).toEqual({
      url: '/shopApiPrefix/test/notes?page=2&size=1',
      body: { code: 1, data: page },
    })
    expect(await flat()).toEqual({ code: 0, url: 'a' })
  })

  it('tell a refusal, which stores nothing, from a failed request', async () => {
    connectApp()
    expect(await write({ text: 'long' }, as(cast.salesperson)).catch(refusalOf)).toMatchObject({
      code: 91101,
      message: '内容过长',
    })
    expect(notes.all()).toEqual([])
    expect(await write({ text: 'a' }, open).catch(refusalOf)).toBeUndefined()
  })

  it.each([
    ['data alone', () => Response.json({ data: 5 }), 5],
    ['the record itself', () => Response.json({ id: 5 }), { id: 5 }],
    ['nothing', () => new Response(), undefined],
  ])('may hold no code: %s is a success', async (_, answer, taken) => {
    intercept(answer)
    expect(await write({ text: 'a' }, open)).toEqual(taken)
  })
})

interface Team {
  names: string[]
  others?: string[]
}
const teams = get<void, { list: Team[]; lead?: Team }>('test/teams')
const tags = get<void, string[]>('test/tags')

it('answers with an empty list where a server leaves it out, if the declared type has it in any case', async () => {
  const withoutLists = { list: [{}, { names: ['王'] }], lead: {} }
  intercept(address => (address.includes('teams') ? Response.json(withoutLists) : new Response()))
  expect(await teams(undefined, open)).toEqual({
    list: [{ names: [] }, { names: ['王'] }],
    lead: { names: [] },
  })
  expect(await tags(undefined, open)).toEqual([])
})

interface Stock {
  id: number
  code: string
  count?: number | '' | 'none'
  /** Neither a number nor a text for certain. */
  holder?: string | number
  serials?: string[]
  /** One name for a number and a text. */
  size?: number
  prices?: Record<string, { amount: number; size: string }[]>
}
const stocks = get<void, { list: Stock[] }>('test/stocks')
const nextId = get<void, number>('test/nextId')

it('gives each value of an answer its declared type', async () => {
  const sent = {
    list: [
      {
        id: '27005',
        code: 12,
        count: '1200.50',
        holder: '7',
        serials: [12, '0012'],
        size: 4,
        prices: { a: [{ amount: '-3', size: '4' }] },
      },
      { id: '1234567890123456789', code: '0012', count: '', holder: 7 },
    ],
  }
  intercept(address => (address.includes('stocks') ? Response.json(sent) : Response.json('5')))
  expect((await stocks(undefined, open)).list).toEqual([
    {
      id: 27005,
      code: '12',
      count: 1200.5,
      holder: '7',
      serials: ['12', '0012'],
      size: 4,
      prices: { a: [{ amount: -3, size: '4' }] },
    },
    sent.list[1],
  ])
  expect(await nextId(undefined, open)).toBe(5)
})

it('stands in for a server that knows no extras', async () => {
  vi.stubEnv('KORVEL_PLAIN', '1')
  onTestFinished(() => void vi.unstubAllEnvs())
  connectApp()
  const sent = { lines: [{ name: 'a', isOwn: true }] }
  expect(await receipt(sent)).toEqual({ lines: [{ name: 'b' }] })
  expect(taken).toEqual({ lines: [{ name: 'a' }] })
  expect(await countLines(sent)).toBe(1)
  await refused(guesses.guess(), 404)
})

it('stands in for a server with ids of 19 digits, which refuses with HTTP 200', async () => {
  vi.stubEnv('KORVEL_PLAIN', '1')
  onTestFinished(() => void vi.unstubAllEnvs())
  const { wire } = connectApp()
  const long = { id: '1876543210000027005', orderIds: ['11', '1876543210000031000'] }
  expect(await move({ id: 27005, orderIds: [11, 31000] })).toMatchObject({ id: long.id })
  expect(wire[0].body).toEqual({ code: '200', data: long })
  await move(long as unknown as Move)
  expect(taken).toEqual({ id: 27005, orderIds: [11, 31000] })
  expect(await move({ id: 5, orderIds: [] }).catch(refusalOf)).toMatchObject({ code: 40902 })
})

it("hides other people's records, and takes a step once", async () => {
  connectApp()
  const me = as(cast.salesperson)
  const id = await write({ text: 'a' }, me)
  await refused(send({ id }, as(cast.provinceManager)), '便签不存在')
  await send({ id }, me)
  expect(notes.get(id)!.status).toBe('SENT')
  await refused(send({ id }, me), 409)
})

it('hangs up on a malformed frame, and goes on', async () => {
  const server = createServer().on('upgrade', acceptSocket).listen(0)
  onTestFinished(() => void server.close())
  await once(server, 'listening')
  const client = connect((server.address() as AddressInfo).port)
  client.write(
    'GET /push HTTP/1.1\r\nHost: localhost\r\nUpgrade: websocket\r\nConnection: Upgrade\r\n' +
      `Sec-WebSocket-Version: 13\r\nSec-WebSocket-Key: ${btoa('0123456789abcdef')}\r\n\r\n`,
  )
  expect(String(await once(client, 'data'))).toContain('101')
  client.write(Buffer.from([0x81, 0x01, 0x41]))
  await once(client.resume(), 'close')
})
