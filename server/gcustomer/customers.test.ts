import { expect, test } from 'vitest'
import type { CustomerSave } from '@/api/customerBook'
import { confirmConsent, getCustomer, internationalBook as book } from '@/api/gcustomer/crm'
import { internationalVisitApi as visits } from '@/api/gcustomer/visits'
import { salesBook } from '@/api/marketing/crm'
import { cast } from '@server/core/cast'
import { now } from '@server/core/clock'
import { decideApproval, person, phoneOf, refused } from '@server/testing'
import { internationalCast } from './cast'

const gu = person(internationalCast.representative)
const su = person(internationalCast.colleague)
const ma = person(internationalCast.otherRegion)
const page = { pageNum: 1, pageSize: 50 }

const byMail = (name: string) => ({ name, phone: '', email: `${name}@example.com` })
const byPhone = (name: string, phone: string) => ({ name, phone, nationCode: 'THA', nationName: '66' })
const company = (name: string, more: Partial<CustomerSave> = {}): CustomerSave => ({
  customerCate: 2,
  name,
  ...more,
})

test('keeps its people apart from the sales company’s', async () => {
  const abroad = person(internationalCast.director)
  const { data: id } = await abroad(book.addCustomer, company('两边的客户'))
  await refused(abroad(salesBook.existCustomerName, { name: '甲', customerCate: 2 }), 403)
  expect((await gu(book.customerSalesman, { name: '' })).map(one => one.name)).toEqual([
    '苏晴',
    '马赛',
    '程思远',
    '韦国平',
  ])
  const invitation = { id: id!, accountId: cast.salesperson.memberId, accountName: '陈立' }
  await refused(abroad(book.inviteAssistant, invitation), '该人员不在销售组织中')
})

test.each([
  [{ orgTrade: 1, orgBuyNum: 5 }, '战略'],
  [{ orgSale: 4, orgBuyNum: 6 }, '核心'],
  [{ orgBuyNum: 7 }, '重要'],
  [{ orgBuyNum: 12, level: 1 }, '普通'],
  [{ level: 4 }, '普通'],
])('names the level of %o "%s"', async (grades, levelName) => {
  const { id } = await gu(book.addCustomer, company('分级客户', grades))
  expect(await gu(book.companyDetail, { id })).toMatchObject({ levelName })
})

test('takes the consent by its own operation alone, and tells it only to those who may change the customer', async () => {
  const form = { ...company('同意测试', { email: 'office@example.com' }), agreed: 1 }
  const { id } = await gu(book.addCustomer, form)
  await gu(book.editCustomer, { ...form, id })
  expect(await gu(book.companyDetail, { id })).toMatchObject({ agreed: 0, email: 'office@example.com' })
  expect(await su(book.companyDetail, { id })).not.toHaveProperty('agreed')
  await refused(su(confirmConsent, { id }), 403)
  await gu(confirmConsent, { id })
  await gu(book.editCustomer, { ...form, id })
  expect((await gu(book.companyDetail, { id })).agreed).toBe(1)
})

test('simply saves another category, but no second company of one name and category', async () => {
  await gu(book.addCustomer, company('同名公司'))
  await refused(su(book.addCustomer, company('同名公司')), '已有同名客户，责任人是顾远航')
  const { id } = await su(book.addCustomer, company('同名公司', { customerCate: 4 }))
  await refused(su(book.editCustomer, company('同名公司', { id })), '已有同名客户，责任人是顾远航')
  await su(book.editCustomer, { id, customerCate: 3, name: 'Anan' })
  expect(await su(book.companyDetail, { id })).toMatchObject({ customerCate: '3', name: 'Anan' })
})

test('merges an enterprise into an agent, which keeps its category and every contact without a phone', async () => {
  const shared = byPhone('Niran', '899990000')
  const { id } = await gu(
    book.addCustomer,
    company('代理', { customerCate: 4, contactInfos: [byMail('a'), shared] }),
  )
  expect((await gu(book.canMergeCustomer, [byMail('b')])).data).toEqual([])
  const contactInfos = [shared, byMail('b')]
  expect((await gu(book.canMergeCustomer, contactInfos)).data).toMatchObject([{ id, phone: shared.phone }])
  await gu(book.mergeSave, company('企业', { contactInfos, mergeCustomerId: id }))
  expect(await gu(book.companyDetail, { id })).toMatchObject({
    customerCate: '4',
    contactInfos: [{ name: 'a' }, { name: 'Niran' }, { name: 'b' }],
  })
})

test('an older customer whom a new form joins gets its place as a whole, and what it says of a contact', async () => {
  const shared = byPhone('Niran', '899990001')
  const hanoi = {
    province: 'VNM',
    provinceName: '越南',
    city: 'HN',
    cityName: '河内市',
    address: '陈兴道街1号',
  }
  const { id } = await gu(
    book.addCustomer,
    company('迁走的代理', { ...hanoi, contactInfos: [shared, byMail('a')] }),
  )
  const singapore = { province: 'SGP', provinceName: '新加坡', city: '', cityName: '', address: '滨海湾1号' }
  const contactInfos = [{ ...shared, position: '总经理', email: '' }, byMail('a')]
  const form = company('迁来的企业', { ...singapore, contactInfos, mergeCustomerId: id })
  await gu(book.mergeSave, form)
  expect(await gu(book.companyDetail, { id })).toMatchObject({
    ...singapore,
    contactInfos: [{ ...shared, position: '总经理' }, byMail('a')],
  })
  await gu(book.mergeSave, { ...form, address: '' })
  expect(await gu(book.companyDetail, { id })).toMatchObject(singapore)
})

test('a person keeps his dialling code when the contact with his number, which lacks it, is renamed or corrected', async () => {
  const form = { ...byPhone('Anong', '899990002'), customerCate: 3 }
  const contact = { ...byMail('a'), phone: form.phone, nationName: '' }
  const { id } = await gu(book.addCustomer, { ...form, contactInfos: [contact] })
  const [known] = (await gu(book.companyDetail, { id })).contactInfos!
  await gu(book.editCustomer, { ...form, id, contactInfos: [{ ...known, name: 'Anong S.' }] })
  expect(await gu(book.companyDetail, { id })).toMatchObject(byPhone('Anong', form.phone))
  const phone = '899990003'
  await gu(book.editCustomer, { ...form, id, contactInfos: [{ ...known, phone }] })
  expect(await gu(book.companyDetail, { id })).toMatchObject(byPhone('Anong', phone))
})

test('transfers at once, tells the new owner why, and lets the former one read the customer', async () => {
  const pushes = await phoneOf(ma)
  const { id } = await gu(book.addCustomer, company('转让客户'))
  const transfer = {
    id,
    customerName: '',
    accountId: ma.member.id,
    accountName: '马赛',
    transferReason: '调区',
  }
  await gu(book.customerTransfer, transfer)
  await expect.poll(() => pushes.at(-1)).toBe('顾远航将转让客户转让给您：调区')
  expect(await gu(book.companyDetail, { id })).toMatchObject({ chargePerson: '马赛', canModify: false })
  await refused(su(book.companyDetail, { id }), 403)
})

test('nobody is responsible for a customer without an owner, not even who was', async () => {
  const [{ id }] = (await su(book.getCustomerPoolList, { ...page, nameOrPhone: '北部湾集运' })).list
  expect(await su(book.companyDetail, { id })).toMatchObject({ chargePerson: '', canModify: false })
  expect(await su(book.companyDetail, { id })).not.toHaveProperty('accountId')
  const { data } = await su(book.existCustomerName, { name: '北部湾集运', customerCate: 2 })
  expect([data.id, data.chargePerson]).toEqual([id, undefined])
})

test.each(['812345678', '+66 81-234-5678'])('"%s" finds a customer abroad', async nameOrPhone => {
  const contactInfos = [byPhone('Aoife Byrne', '81-234-5678')]
  const { id } = await gu(book.addCustomer, company('Siam Delta Haulage', { contactInfos }))
  expect((await gu(book.getCustomerList, { ...page, nameOrPhone })).list).toMatchObject([{ id }])
})

test('an assistant joins at once from the own pool, and from another region only when invited', async () => {
  const { id } = await gu(book.addCustomer, company('协作客户'))
  const assist = (who: typeof gu, { member } = who) =>
    who(book.inviteAssistant, { id, accountId: member.id, accountName: member.name })
  await refused(assist(ma), 403)
  await assist(su)
  await assist(gu, ma)
  expect((await gu(book.getCustomerList, page)).list[0]).toMatchObject({ id, assistants: '苏晴、马赛' })
})

test('an assistant’s open visit stays hers, and holds up no transfer', async () => {
  const { id } = await gu(book.addCustomer, company('协作拜访客户'))
  await su(book.inviteAssistant, { id, accountId: su.member.id, accountName: '苏晴' })
  const visitId = await su(visits.newAddVisit, {
    visitType: 1,
    version: 3,
    customerId: id,
    goalList: [{ goal: '洽谈报价' }],
    address: { actTime: new Date(now() + 86_400_000).toISOString(), timezone: 'UTC+7' },
  })
  const receiver = { accountId: ma.member.id, accountName: '马赛' }
  await gu(book.customerTransfer, { id, customerName: '', ...receiver, transferReason: '调区' })
  expect(await su(visits.newVisitDetail, { id: visitId })).toMatchObject({ customerId: id, status: 0 })
})

test('finds a person by the phone for the right to visit, and asks its own manager about responsibility', async () => {
  const { id } = await gu(book.addCustomer, { customerCate: 3, name: 'Anan', phone: '13705700009' })
  await ma(book.getAuthority, { name: '13705700009', customerCate: 3 })
  expect((await ma(book.companyDetail, { id })).canModify).toBe(false)

  await su(book.submitCustomerApplyChargeAudit, {
    toAssignCustomers: [{ customerId: id, name: '' }],
    applyType: 'charge',
  })
  expect(decideApproval('Anan').log.at(-1)!.name).toBe('程思远')
  expect((await su(book.companyDetail, { id })).chargePerson).toBe('苏晴')
})

test('finds master customers by a name, their organisations by a number, and nothing without a text', async () => {
  const found = async (searchKey: string) => (await gu(getCustomer, { searchKey })).data
  expect(await found(' ')).toEqual({ masterCustomerInfo: [] })
  const [customer] = (await found('golden')).masterCustomerInfo!
  expect(customer).not.toHaveProperty('mcs_regioncode')
  expect((await found(customer.mcs_sapnumber)).customerExtendInfo).toHaveLength(2)
})
