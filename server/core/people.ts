import { randomBytes, scryptSync, timingSafeEqual } from 'node:crypto'
import {
  orgCategory,
  type EmployeeInfo,
  type FranchiseeSettings,
  type MarketingRole,
  type OrgCategory,
  type OrgType,
} from '@/api/login'
import { collection, type Stored } from './database'

export interface User {
  phone: string
  nationCode: string
  name: string
  avatar: string
  passwordHash: string
}

export interface Organisation extends Pick<FranchiseeSettings, 'fictitionFlag'> {
  name: string
  icon: string
  orgExtType: OrgType
  /** What the organisation does, each with the AI assistant that it offers there. The first is the main one. */
  categorys: OrgCategory[]
  /** Menus of pages under these addresses aren't shown. */
  hiddenMenus: string[]
}

/** A user's place in one organisation. Its id is the `accountId` that the app shows and sends. */
export interface Member extends EmployeeInfo {
  userId: number
  orgId: number
  /** False: the account is disabled here. */
  valid: boolean
  /** False: the user has left. */
  workStatus: boolean
  digitalMarketingRole: MarketingRole
  position: string
}

export function hashPassword(password: string, salt = randomBytes(16).toString('hex')) {
  return `${salt}:${scryptSync(password, salt, 32).toString('hex')}`
}

const noPassword = `none:${'0'.repeat(64)}`

/** Takes as long for an unknown user as for a known one. */
export function isPasswordOf(user: User | undefined, password: string) {
  const passwordHash = user?.passwordHash ?? noPassword
  const [salt] = passwordHash.split(':')
  return timingSafeEqual(Buffer.from(hashPassword(password, salt)), Buffer.from(passwordHash))
}

/** Demo accounts all have this password; the start command prints it. */
export const demoPassword = 'Korvel2026'

export const categoryNames: Record<number, string> = { 1: '服务站', 19: '专属服务', 140: '综合办公' }

/** Not every organisation works on these. */
const area = {
  sales: '/marketing/crm/',
  leads: '/digitalMarketing/',
  exclusiveService: '/svcdesk/',
  overseas: '/serviceStation/acceptanceOrder/',
}

interface DemoOrganisation {
  id: number
  name: string
  type: OrgType
  /** Each with the name of its AI assistant, if it has one. */
  categories: [id: number, assistant?: string][]
  hiddenMenus: string[]
  fictitionFlag?: true
}

const demoOrganisations: DemoOrganisation[] = [
  {
    id: 11,
    name: '岚川销售服务中心',
    type: 'FRANCHISEE',
    categories: [[orgCategory.exclusiveService], [orgCategory.station]],
    hiddenMenus: [area.leads, area.overseas],
  },
  {
    id: 12,
    name: 'Korvel卡车销售公司',
    type: 'KORVEL_FACTORY',
    categories: [
      [orgCategory.office, 'Ferroai助手'],
      [orgCategory.exclusiveService, '产品顾问'],
    ],
    hiddenMenus: [area.overseas],
  },
  {
    id: 13,
    name: '澄湾社会服务站',
    type: 'SOCIAL',
    categories: [[orgCategory.station]],
    hiddenMenus: [area.leads, area.exclusiveService, area.overseas],
    fictitionFlag: true,
  },
  {
    id: 14,
    name: '北岭配件中心库',
    type: 'PARTS_CENTRAL_WAREHOUSE',
    categories: [[orgCategory.station]],
    hiddenMenus: [area.leads, area.exclusiveService, area.overseas],
  },
  {
    id: 15,
    name: 'Korvel International',
    type: 'INTL_SOCIAL',
    categories: [[orgCategory.station]],
    hiddenMenus: [area.sales, area.leads, area.exclusiveService],
  },
]

interface DemoPerson {
  id: number
  phone: string
  name: string
  /** What the start command says about the account. */
  what: string
  in: { orgId: number; position: string; marketing?: MarketingRole; valid?: false; workStatus?: false }[]
}

export const demoPeople: DemoPerson[] = [
  {
    id: 101,
    phone: '13800138000',
    name: '林晓航',
    what: 'a plain user with one organisation',
    in: [{ orgId: 11, position: '服务顾问' }],
  },
  {
    id: 102,
    phone: '13800138001',
    name: '陈立',
    what: 'a sales representative (SALER) with AI assistants',
    in: [{ orgId: 12, position: '销售代表', marketing: 'SALER' }],
  },
  {
    id: 103,
    phone: '13800138002',
    name: '周宁',
    what: 'a sales manager (OWNERPLUS)',
    in: [{ orgId: 12, position: '区域经理', marketing: 'OWNERPLUS' }],
  },
  {
    id: 104,
    phone: '13800138003',
    name: '吴志强',
    what: 'several organisations, one disabled, one left; must-read notices in the second',
    in: [
      { orgId: 11, position: '服务经理' },
      { orgId: 13, position: '站长' },
      { orgId: 14, position: '库管员', valid: false },
      { orgId: 15, position: 'Engineer', workStatus: false },
    ],
  },
  {
    id: 105,
    phone: '13800138004',
    name: '赵敏',
    what: 'a supervisor',
    in: [{ orgId: 11, position: '主管' }],
  },
  {
    id: 106,
    phone: '13800138005',
    name: '赵敏',
    what: "the supervisor's namesake",
    in: [{ orgId: 11, position: '服务顾问' }],
  },
  {
    id: 107,
    phone: '13800138006',
    name: '孙浩',
    what: 'disabled in the only organisation',
    in: [{ orgId: 11, position: '技师', valid: false }],
  },
  {
    id: 108,
    phone: '13800138007',
    name: '钱进',
    what: 'has left the only organisation',
    in: [{ orgId: 11, position: '技师', workStatus: false }],
  },
  { id: 109, phone: '13800138008', name: '何静', what: 'no organisation at all', in: [] },
  {
    id: 150,
    phone: '13800138009',
    name: '刘洋',
    what: "factory staff with AI assistants; trucks' way abroad in the second organisation",
    in: [
      { orgId: 12, position: '大客户专员' },
      { orgId: 15, position: 'Engineer' },
    ],
  },
]

/** They fill the lists of colleagues, and have no part in any story. */
const colleagues: DemoPerson[] = [
  { orgId: 11, position: '服务工程师', names: '马超群 郑国栋 罗建平 许文斌 邓小军' },
  { orgId: 11, position: '行政专员', names: '韩雪 曹丽娟' },
  { orgId: 12, position: '大客户专员', names: '王海涛 李娜 张文博 刘思远 杨帆 黄晓明' },
  { orgId: 12, position: '销售助理', names: '徐佳 高翔 宋雨桐' },
  { orgId: 13, position: '服务工程师', names: '谢东 唐志勇 冯磊' },
]
  .flatMap(({ names, ...place }) => names.split(' ').map(name => ({ name, place })))
  .map(({ name, place }, index) => ({
    id: 120 + index,
    phone: String(13_900_139_000 + index),
    name,
    what: 'a colleague',
    in: [place],
  }))

/** Whoever joins later gets later ids, so the others keep theirs. */
const everybody = [...demoPeople, ...colleagues].sort((a, b) => a.id - b.id)

export const organisations = collection<Organisation>('organisations', () =>
  demoOrganisations.map(({ id, name, type, categories, hiddenMenus, fictitionFlag = false }) => ({
    id,
    name,
    icon: '',
    orgExtType: type,
    categorys: categories.map(([orgCategoryId, aiAgentName], index) => ({
      orgCategoryId,
      orgExtType: type,
      ...(aiAgentName && { aiIntegrate: true, aiAgentId: `agent-${index + 1}`, aiAgentName }),
    })),
    hiddenMenus,
    fictitionFlag,
  })),
)

export const users = collection<User>('users', () => {
  const passwordHash = hashPassword(demoPassword)
  return everybody.map(({ id, phone, name }) => ({
    id,
    phone,
    nationCode: '+86',
    name,
    avatar: '',
    passwordHash,
  }))
})

export const members = collection<Member>('members', () =>
  everybody
    .flatMap(({ id: userId, name, in: places }) => places.map(place => ({ userId, name, ...place })))
    .map(({ userId, name, orgId, position, marketing = 'NONE', valid = true, workStatus = true }, index) => ({
      id: 201 + index,
      userId,
      orgId,
      valid,
      workStatus,
      digitalMarketingRole: marketing,
      position,
      name,
      domainAccount: `u${userId}`,
      workNo: `K${String(201 + index).padStart(6, '0')}`,
    })),
)

/** A phone number with its country's calling code, "+86" where none is given. */
export const fullNumber = ({ phone, nationCode }: { phone?: string; nationCode?: string }) =>
  `${nationCode || '+86'}${phone ?? ''}`

export const userWithNumber = (number: string): Stored<User> | undefined =>
  users.find(user => fullNumber(user) === number)
