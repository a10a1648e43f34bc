/*
 * Runs the rules for customers against small records and compares the first message that each set
 * of checks gives. Most cases start from `form()`, which passes, and change a field or two, so the
 * message can be traced to that change. The later tests cover what is sent, which source receives
 * a chosen activity, and the lines of a visit.
 */
import { expect, test } from 'vitest'
import type { EarlierForm, TimelineRow } from '@/api/earlierCustomers'
import { firstWrong, type Check } from '@/utils/checks'
import * as rules from './rules'
import { timelineLines } from './timelineLines'
import { atItsPosition, lastUnfilled } from './usePickers'

/**
 * The type comes from `blankForm`, and the province alone is enough for a region.
 */
const form = (changes: Partial<EarlierForm> = {}): EarlierForm => ({
  ...rules.blankForm(),
  name: '钱卫东',
  phone: '13700000000',
  province: '33',
  address: '文三路1号',
  ...changes,
})
const maker = { name: '沈国强', phone: '13700000001', role: '1' }
/**
 * The number with +86 passes the usual phone rule but isn't eleven digits. The forms accept it in
 * `newCreate` too, because there only the customer and the decision makers fall under the
 * eleven-digit rule.
 */
const referral = { source: 5, referrerName: '周海明', referrerPhone: '+8613700000002' }
const truck = { predictBuyCarId: 'KT6-423', predictBuyCarName: 'KT6', buyNum: '2', predictBuyTime: '' }

/**
 * Drops the tabs but keeps their order, which decides the message when several tabs have faults:
 * customer, decision makers, then sources.
 */
const ofTabs = (tabs: [unknown, Check[]][]) => tabs.flatMap(([, checks]) => checks)

// The second column is the message of `create`, the third that of `newCreate`. `create` takes
// 'abc' because it only asks that the phone isn't empty. The case with two sources and two makers
// passes because only the last card is checked.
test.each<[Partial<EarlierForm>, string | undefined, string | undefined]>([
  [{ name: '' }, '请输入客户姓名', '请输入客户名称或公司名称'],
  [{ name: '', orgName: '顺捷物流' }, '请输入客户姓名', undefined],
  [{ phone: '' }, '请输入手机号不能为空', '请输入手机号'],
  [{ phone: 'abc' }, undefined, '请输入正确手机号'],
  [{ province: '' }, '请选择省市区', '请选择省市区'],
  [{ address: '', type: '' }, '请选择客户类型', '请填写详细地址'],
  [{ decisionMakers: [{ ...maker, phone: '+8613700000001' }] }, undefined, '购车决策者手机号输入有误'],
  [{ decisionMakers: [{ ...maker, phone: '23700000001' }] }, '购车决策者手机号输入有误', undefined],
  [
    { sources: [{ source: '' }, referral], decisionMakers: [rules.blankMaker(), maker] },
    undefined,
    undefined,
  ],
  [{ sources: [{ ...referral, referrerPhone: '' }] }, '请输入推荐人电话', '请输入推荐人电话'],
  [{ sources: [{ source: 4 }] }, '活动名称不能为空', '活动名称不能为空'],
])('the two forms with %j', (changes, create, newCreate) => {
  expect(firstWrong(ofTabs(rules.formChecks(form(changes), 'create')))).toBe(create)
  expect(firstWrong(ofTabs(rules.formChecks(form(changes), 'newCreate')))).toBe(newCreate)
})

// A number needs at least five characters, of which the first is a digit, a plus or an opening
// bracket.
test.each([
  ['081 234 5678', undefined],
  ['+4915112345678', undefined],
  ['(2) 123 4567', undefined],
  ['电话', '请输入正确手机号'],
])('abroad, a customer can have the number %s', (phone, wrong) => {
  expect(firstWrong(ofTabs(rules.formChecks(form({ phone }), 'newCreate', rules.abroad)))).toBe(wrong)
  // The detail page words its message differently, so only whether there is one is compared.
  expect(Boolean(firstWrong(rules.headChecks(form({ phone }), rules.abroad)))).toBe(Boolean(wrong))
})

test('abroad, whoever decides or recommends has a name and a number as people there have them', () => {
  const phone = '+62 812 3456 7890'
  const makers = [{ ...maker, name: 'Siti Nurhaliza', phone }]
  const sources = [{ ...referral, referrerName: "Aoife O'Neill", referrerPhone: phone }]
  const customer = form({ decisionMakers: makers, sources })
  const allChecks = (person?: typeof rules.abroad) => [
    ofTabs(rules.formChecks(customer, 'create', person)),
    ofTabs(rules.formChecks(customer, 'newCreate', person)),
    ofTabs(rules.stagedChecks(customer, '', person)),
    rules.makerListChecks(makers, person),
    rules.sourceListChecks(sources, person),
  ]
  expect(allChecks(rules.abroad).map(firstWrong)).toEqual(Array(5).fill(undefined))
  // The same five lists without `abroad`: each must find a fault, which shows that none ignores
  // the argument.
  expect(allChecks().map(firstWrong)).not.toContain(undefined)
})

// The limit of ten characters holds for each part between dots, so six and six pass. The minimum
// of two counts whole characters: '𠮷' is one, although its string length is 2.
test.each([
  ['阿依古丽·买买提', true],
  ['阿依古丽．买买提', true], // as keyboards write it in full width
  ['王 伟 ', true],
  ['𠮷䶮', true],
  ['阿卜杜热西提•阿卜杜热合曼', true],
  ['𠮷', false],
  ['王·', false],
  ['Tom', false],
])('%s can be the name of a decision maker: %s', (name, isOne) => {
  expect(!firstWrong(rules.makerListChecks([{ ...maker, name }]))).toBe(isOne)
})

// Leaves out `newCreate`, whose eleven-digit rule refuses the hyphen.
test("a company can be saved with its contact's landline", () => {
  const phone = '0571-88005678'
  const customer = form({ phone, decisionMakers: [{ ...maker, phone }] })
  expect(firstWrong(rules.headChecks(customer))).toBeUndefined()
  expect(firstWrong(rules.makerListChecks(customer.decisionMakers))).toBeUndefined()
  expect(firstWrong(ofTabs(rules.stagedChecks(customer, '')))).toBeUndefined()
})

test('the detail page checks every card, and a referrer only where there is one', () => {
  expect(firstWrong(rules.sourceListChecks([{ source: '5' }]))).toBeUndefined()
  // The fault is in the first card and the last is right, so a check of the last card alone would
  // miss it.
  expect(firstWrong(rules.sourceListChecks([{ ...referral, referrerName: '周' }, referral]))).toBe(
    '推荐人名称输入有误',
  )
  // The role is checked before the phone, so its message comes first.
  expect(firstWrong(rules.makerListChecks([{ ...maker, role: '', phone: '' }, maker]))).toBe(
    '决策者角色不能为空',
  )
})

test('the detail page sends an activity by its id alone, and joins the address', () => {
  const sources = [
    { ...referral, source: 4, bizId: 7, activityName: '巡展' },
    { ...referral, bizId: 7 },
  ]
  // The city isn't given and adds nothing to the address. The referral's `bizId` 7 is emptied, as
  // only an activity keeps one.
  const sent = rules.detailToSend(form({ sources, provinceName: '浙江省', areaName: '西湖区' }), ' ')
  expect(sent.fullAddress).toBe('浙江省西湖区 文三路1号')
  expect(sent.sources).toEqual([
    { source: 4, bizId: 7, referrerName: '', referrerPhone: '', referrerTime: '', referrerOrderNo: '' },
    { ...referral, bizId: '' },
  ])
})

// Without a time an untouched row passes, but a begun one needs the time. With a time the last row
// must be complete, and a quantity of '0' counts as missing.
test.each([
  [rules.blankProcurement(), '', undefined],
  [truck, '', '请选择购车时间'],
  [rules.blankProcurement(), '2027-03-01 00:00:00', '请选择购车车型'],
  [{ ...truck, buyNum: '0' }, '2027-03-01 00:00:00', '请输入购车数量'],
])('the page with the stages with %j at "%s"', (row, buyTime, fault) => {
  expect(firstWrong(ofTabs(rules.stagedChecks(form({ procurements: [row] }), buyTime)))).toBe(fault)
})

test('the page with the stages gives all trucks one time, and sends no empty rows', () => {
  // A competitor without values counts as empty. Two equal trucks are both kept.
  const filled = form({ procurements: [truck, truck, rules.blankProcurement()], competitiveness: [{}] })
  expect(rules.stagedToSend(filled, 'then')).toMatchObject({
    procurements: [{ predictBuyTime: 'then' }, { predictBuyTime: 'then' }],
    competitiveness: [],
  })
})

test('a chosen activity goes only to a source that waits for it', () => {
  const sources = [{ source: '4' }, { source: '4', activityName: '巡展' }]
  const at = (activeIndex: unknown) => ({ id: 1, name: '座谈会', activeIndex: activeIndex as number })
  // Position 1 already has an activity and is still returned, so a new choice replaces the old. A
  // position outside the list or null gives no source.
  expect([1, 2, -1, null].map(place => atItsPosition(sources, at(place)))).toEqual([
    sources[1],
    undefined,
    undefined,
    undefined,
  ])
  // Position 0 does wait for an activity, but `lastUnfilled` ignores positions and looks only at
  // the last source.
  expect(lastUnfilled(sources, at(0))).toBeUndefined()
  expect(lastUnfilled(sources.toReversed(), at(null))).toBe(sources[0])
})

// A status without wording on its page falls back: 4 on `customer`, 1 on `stages` and `visit`.
// Trucks take the place of the status line, and `customer` leaves out the remark.
test.each([
  ['customer', { visitStatus: 1 }, ['拜访已出发']],
  ['customer', { visitStatus: 4 }, ['暂无拜访记录']],
  ['stages', { visitStatus: 1 }, ['拜访内容：谈得不错', '暂无拜访记录']],
  ['visit', { visitStatus: 1 }, ['备注：谈得不错', '暂无意向']],
  [
    'customer',
    { intentionTruckRefList: [{ id: 1, ...truck }] },
    ['车型：KT6，数量：2台', '预计购车时间：半年内'],
  ],
] as const)('a visit on the %s page with %j', (variant, row, lines) => {
  expect(
    timelineLines({ visitedRemark: '谈得不错', ...row } as unknown as TimelineRow, variant, '半年内'),
  ).toEqual(lines)
})
