import { mapValues } from 'es-toolkit'
import type { MarketingRole, OrgType } from '@/api/login'
import { Registry } from './registry'

// Who is who in the demo data. Seeds, tests and stories import this file, so it loads nothing of the back-end. A
// subject declares its own people and organisations in the same way, in a `cast.ts` beside its handlers.

/** Demo accounts all have this password; the start command prints it. */
export const demoPassword = 'Korvel2026'

export interface DemoOrganisation {
  id: number
  name: string
  type: OrgType
  /** Its lines of work, the main one first, each with the name of its AI assistant if it has one. */
  categories: [id: number, assistant?: string][]
  fictitionFlag?: true
}

/** Somebody's place in one organisation. */
interface Job {
  org: DemoOrganisation
  position: string
  /** Further roles that an audience may ask for. */
  roles?: string[]
  marketing?: MarketingRole
  valid?: false
  workStatus?: false
}

interface Casting {
  /** The user's id, below 10,000. A subject takes a hundred of its own. */
  id: number
  name: string
  /** By default made from the id. */
  phone?: string
  /** What to try with the account, for the start command's list. Accounts without it aren't listed. */
  tryOut?: string
  /** Add further jobs at the end: the ids of members follow from the order. */
  jobs: Job[]
}

/** A demo person in the first of their organisations; `at` returns them in another. */
export interface Actor extends Omit<Casting, 'id'> {
  userId: number
  phone: string
  memberId: number
  orgId: number
}

const organisationsById = new Registry<number, DemoOrganisation>('demo organisation')
const actorsById = new Registry<number, Actor>('demo person')
const phones = new Registry<string, number>('demo phone number')

export function demoOrganisations<Key extends string>(table: Record<Key, DemoOrganisation>) {
  return mapValues(table, one => organisationsById.add(one.id, one))
}

/** The same person, as a member of another of their organisations. */
export function at(actor: Actor, org: Pick<DemoOrganisation, 'id'>): Actor {
  const index = actor.jobs.findIndex(job => job.org.id === org.id)
  if (index < 0) throw new Error(`${actor.name} doesn't belong to the organisation ${org.id}`)
  return { ...actor, orgId: org.id, memberId: actor.userId * 10 + index }
}

export function demoPerson({ id, phone = String(13_700_130_000 + id), ...rest }: Casting): Actor {
  phones.add(phone, id)
  return actorsById.add(id, { ...rest, userId: id, phone, memberId: id * 10, orgId: rest.jobs[0]?.org.id })
}

export const demoPeople = <Key extends string>(table: Record<Key, Casting>) => mapValues(table, demoPerson)

export const allDemoOrganisations = () => [...organisationsById.values()]
export const allActors = () => [...actorsById.values()].sort((a, b) => a.userId - b.userId)
/** The people whose accounts the start command lists. */
export const listedActors = () => allActors().filter(one => one.tryOut)

const station = 1
const exclusiveService = 19
const office = 140
/** The category of selling trucks, which only gives menus their heading. */
export const selling = 2

export const orgs = demoOrganisations({
  dealer: {
    id: 11,
    name: '岚川销售服务中心',
    type: 'FRANCHISEE',
    categories: [[exclusiveService], [station]],
  },
  factory: {
    id: 12,
    name: 'Korvel卡车销售公司',
    type: 'KORVEL_FACTORY',
    categories: [[office, 'Ferroai助手'], [exclusiveService, '产品顾问'], [selling]],
  },
  socialStation: {
    id: 13,
    name: '澄湾社会服务站',
    type: 'SOCIAL',
    categories: [[station]],
    fictitionFlag: true,
  },
  warehouse: {
    id: 14,
    name: '北岭配件中心库',
    type: 'PARTS_CENTRAL_WAREHOUSE',
    categories: [[station]],
  },
  abroad: {
    id: 15,
    name: 'Korvel International',
    type: 'INTL_SOCIAL',
    categories: [[station]],
  },
})

const { dealer, factory, socialStation, warehouse, abroad } = orgs

const colleague = (id: number, name: string, org: DemoOrganisation, position: string, tryOut?: string) => ({
  id,
  name,
  phone: String(13_900_139_000 + id - 120),
  tryOut,
  jobs: [{ org, position }],
})

export const cast = demoPeople({
  serviceAdvisor: {
    id: 101,
    phone: '13800138000',
    name: '林晓航',
    tryOut: "a station's daily work, the hotline's work orders, tasks",
    jobs: [{ org: dealer, position: '服务顾问', roles: ['examiner'] }],
  },
  salesperson: {
    id: 102,
    phone: '13800138001',
    name: '陈立',
    tryOut: 'selling: customers, visits, leads, contracts',
    jobs: [{ org: factory, position: '销售代表', roles: ['earlierRecords'], marketing: 'SALER' }],
  },
  provinceManager: {
    id: 103,
    phone: '13800138002',
    name: '周宁',
    tryOut: "managing a province and a store: the team's customers, approvals",
    jobs: [{ org: factory, position: '区域经理', marketing: 'OWNERPLUS' }],
  },
  stationManager: {
    id: 104,
    phone: '13800138003',
    name: '吴志强',
    tryOut: 'running two stations, switching between them; must-read notices in the second',
    jobs: [
      { org: dealer, position: '服务经理' },
      { org: socialStation, position: '站长' },
      { org: warehouse, position: '库管员', valid: false },
      { org: abroad, position: 'Engineer', workStatus: false },
    ],
  },
  supervisor: {
    id: 105,
    phone: '13800138004',
    name: '赵敏',
    tryOut: 'supervising tasks',
    jobs: [{ org: dealer, position: '主管' }],
  },
  namesake: {
    id: 106,
    phone: '13800138005',
    name: '赵敏',
    tryOut: "having the supervisor's name, but not her rights",
    jobs: [{ org: dealer, position: '服务顾问' }],
  },
  disabled: {
    id: 107,
    phone: '13800138006',
    name: '孙浩',
    tryOut: 'a sign-in that is refused: disabled',
    jobs: [{ org: dealer, position: '技师', valid: false }],
  },
  leaver: {
    id: 108,
    phone: '13800138007',
    name: '钱进',
    tryOut: 'a sign-in that is refused: has left',
    jobs: [{ org: dealer, position: '技师', workStatus: false }],
  },
  outsider: {
    id: 109,
    phone: '13800138008',
    name: '何静',
    tryOut: 'a sign-in without any organisation',
    jobs: [],
  },
  headquarters: {
    id: 150,
    phone: '13800138009',
    name: '刘洋',
    tryOut:
      "the factory's side of the service, deliveries, tools; trucks' way abroad in the second organisation",
    jobs: [
      { org: factory, position: '大客户专员', roles: ['examiner', 'factoryService'] },
      { org: abroad, position: 'Engineer' },
    ],
  },

  engineer: colleague(
    120,
    '马超群',
    dealer,
    '服务工程师',
    "an engineer's work: service orders, borrowed parts, tools",
  ),
  secondEngineer: colleague(121, '郑国栋', dealer, '服务工程师'),
  stationClerk: colleague(125, '韩雪', dealer, '行政专员'),
  feedbackClerk: colleague(126, '曹丽娟', dealer, '行政专员'),
  branchHead: colleague(
    127,
    '王海涛',
    factory,
    '分公司总经理',
    "heading a branch: its provinces' customers and reports",
  ),
  secondSalesperson: colleague(
    128,
    '李娜',
    factory,
    '大客户专员',
    'a second representative beside 陈立: sharing and handing over customers; the chat, AI assistants',
  ),
  thirdSalesperson: colleague(129, '张文博', factory, '大客户专员'),
  jiangsuManager: colleague(130, '刘思远', factory, '省区经理'),
  jiangsuSalesperson: colleague(131, '杨帆', factory, '大客户专员'),
  northBranchHead: colleague(132, '黄晓明', factory, '分公司总经理', 'heading another branch'),
  northSalesperson: colleague(133, '徐佳', factory, '销售助理'),
  factoryClerk: colleague(134, '高翔', factory, '销售助理'),
  salesAssistant: colleague(135, '宋雨桐', factory, '销售助理'),
  socialEngineer: colleague(136, '谢东', socialStation, '服务工程师'),
})

// These people only fill the lists of colleagues.
;[
  colleague(122, '罗建平', dealer, '服务工程师'),
  colleague(123, '许文斌', dealer, '服务工程师'),
  colleague(124, '邓小军', dealer, '服务工程师'),
  colleague(137, '唐志勇', socialStation, '服务工程师'),
  colleague(138, '冯磊', socialStation, '服务工程师'),
].forEach(demoPerson)
