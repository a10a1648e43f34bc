import { sortBy, takeRight } from 'es-toolkit'
import { createServer } from 'vite'
import { readOptions } from './options.mjs'

const usage = `npm run bench:lists [-- <times> <paths>]  Prints the slowest lists with many records, in ms of processor time,
and how many times as long they take as with a quarter of the records.
  <times>  as many as the demo data has; 32 unless given: 5,200 customers, 18,700 visits, 10,000 orders
  <paths>  a regular expression for the paths to call; those of lists unless given`

const [times = 32, paths = 'list|page|map|inventory|replay'] = readOptions(usage, {
  allowPositionals: true,
}).positionals

/** The collections that grow with the years, each with its fields that hold ids of others. Those others come first. */
const growing = {
  salesCustomers: {},
  salesVisits: { customerId: 'salesCustomers' },
  salesVisitTodos: { customerId: 'salesCustomers' },
  lostOrders: { customerId: 'salesCustomers' },
  dispatchedOrders: { customerId: 'salesCustomers' },
  electricFleets: { customerId: 'salesCustomers' },
  trucks: { customerId: 'salesCustomers' },
  contracts: { customerId: 'salesCustomers' },
  saleOrders: { contractId: 'contracts' },
  truckInstalments: { contractId: 'contracts' },
  salesAwards: { contractId: 'contracts' },
  marketingPromises: { contractId: 'contracts' },
  receipts: { contractId: 'contracts' },
  registrationTasks: { contractId: 'contracts' },
  registrations: { taskId: 'registrationTasks' },
  keyParts: {},
  dispatches: {},
  deliveries: { orderId: 'saleOrders' },
  regionalLeads: {},
  beidouLostOrders: {},
  storeLeads: {},
  borrowings: {},
  returnOrders: { borrowId: 'borrowings' },
  serviceOrders: {},
  orderParts: { workOrderId: 'serviceOrders' },
  orderFees: { workOrderId: 'serviceOrders' },
  coupons: { workOrderId: 'serviceOrders' },
  stationReviews: { orderId: 'serviceOrders' },
  terminalSales: {},
  paymentOrders: {},
  checkTasks: {},
  partBonuses: {},
  tools: {},
  toolScraps: { toolId: 'tools' },
  workOrders: {},
  authorizations: {},
  returnVisits: {},
  chatLines: {},
  tripDays: {},
  tripMatters: { calendarId: 'tripDays' },
  walletTrades: {},
}
/** Fields whose text no other record has. */
const unique = /^(vin|truckVin|number|orderNo|instanceNo|contractNumber)$/

process.env.KORVEL_DATA = ':memory:'
const server = await createServer({ server: { middlewareMode: true, ws: false }, logLevel: 'warn' })
const load = file => server.ssrLoadModule(`/server/${file}.ts`)
const backend = (await load('app')).createBackend()
const { allCollections, transaction } = await load('core/database')
const { routes, isIn } = await load('core/serve')
const { shapeOf } = await load('core/params')
const { listedActors } = await load('core/cast')
const { members } = await load('core/people')
const { createSession } = await load('core/session')

const collections = new Map(allCollections().map(one => [one.kind, one]))
const demo = Object.keys(growing).map(kind => [kind, collections.get(kind).all()])

function grow(from, to) {
  for (let copy = from; copy < to; copy++) {
    const ids = {}
    for (const [kind, records] of demo) {
      ids[kind] = new Map()
      for (const record of records) {
        const fields = Object.entries(record).map(([name, value]) => {
          const id = ids[growing[kind][name]]?.get(value)
          return [name, id ?? (unique.test(name) && value ? `${value}-${copy}` : value)]
        })
        ids[kind].set(record.id, collections.get(kind).insert(Object.fromEntries(fields)).id)
      }
    }
  }
}

const today = new Date().toISOString().slice(0, 10)
/** Values for parameters, also from the answers so far: a list has the ids that its details need. */
const known = { month: today.slice(0, 7), year: today.slice(0, 4), date: today, day: today }
const familyOf = path => path.split('/').slice(0, -1).join('/')

function learn(answer, family) {
  for (const [name, value] of Object.entries(answer ?? {})) {
    if (value && typeof value === 'object') learn(value, family)
    else if (/id$/i.test(name) && value) known[`${family} ${name}`] ??= known[name] = value
  }
}

function sampleOf(shape, name, family) {
  if (name === 'pageNum') return 1
  if (name === 'pageSize') return 20
  if (typeof shape === 'string') {
    const likely = Object.keys(known).find(one => !/id$/i.test(one) && name.toLowerCase().includes(one))
    const value = known[`${family} ${name}`] ?? known[name] ?? known[likely]
    return value ?? { any: '', text: '', number: 0, boolean: false, file: null }[shape]
  }
  if ('is' in shape) return shape.is
  if ('oneOf' in shape) return sampleOf(shape.oneOf[0], name, family)
  if ('list' in shape) return Array(shape.least ?? 0).fill(sampleOf(shape.list, name, family))
  if (!('fields' in shape)) return undefined
  const needed = Object.entries(shape.fields).filter(([field]) => !shape.optional.includes(field))
  return Object.fromEntries(needed.map(([field, one]) => [field, sampleOf(one, field, family)]))
}

/** The milliseconds that an operation takes. What it stores is undone. */
async function timeOf({ operation }, token) {
  const { method, path, declaration } = operation
  const family = familyOf(path)
  const { pageNum, pageSize, ...rest } = sampleOf(shapeOf(operation), '', family) ?? {}
  const [number = 'pageNum', size = 'pageSize'] = declaration.paging ?? []
  const sent = pageNum ? { ...rest, [number]: pageNum, [size]: pageSize } : rest
  const filled = path
    .replace(/^\/|\?.*/g, '')
    .replace(/\{(\w+)\}/g, (_, name) => encodeURIComponent(rest[name] || known[name] || 1))
  const query = method === 'get' ? `?${new URLSearchParams(sent)}` : ''
  const request = {
    method: method.toUpperCase(),
    headers: { Authorization: `Bearer ${token}` },
    body: method === 'get' ? undefined : JSON.stringify(sent),
  }
  let spent
  await transaction(async () => {
    const before = process.cpuUsage()
    const answer = await backend.request(`/${filled}${query}`, request)
    const { user, system } = process.cpuUsage(before)
    spent = (user + system) / 1000
    if (answer.ok) learn(await answer.json().catch(() => undefined), family)
    throw undone
  }).catch(error => {
    if (error !== undone) throw error
  })
  return spent
}
const undone = new Error('undone')

const people = listedActors()
  .flatMap(({ memberId }) => members.get(memberId) ?? [])
  .map(member => ({ member, token: createSession(member.id) }))
const needsId = ({ operation }) => /id"/i.test(operation.shape) || operation.path.includes('{')

const served = [...routes.values()].flatMap(({ served }) =>
  served && new RegExp(paths, 'i').test(served.operation.path) ? served : [],
)

/** Measures each operation, called by two of the people who may call it. */
async function measure() {
  const figures = []
  for (const one of sortBy(served, [needsId])) {
    const callers = people.filter(({ member }) => isIn(one.audience, { member }))
    for (const { member, token } of callers.slice(0, 2)) {
      const tries = [await timeOf(one, token), await timeOf(one, token)] // the first also compiles
      figures.push({ ms: Math.min(...tries), operation: one.operation.path, who: member.name })
    }
  }
  return figures
}

const quarter = Math.ceil(times / 4)
grow(1, quarter)
const before = await measure()
grow(quarter, times)
const figures = (await measure()).map(({ ms, ...one }, nth) => ({
  ms: Math.round(ms),
  growth: Number((ms / before[nth].ms).toFixed(1)),
  ...one,
}))
console.table(takeRight(sortBy(figures, ['ms']), 40).toReversed())
await server.close()
process.exit()
