import { salesBook } from '@/api/marketing/crm'
import { salesVisitApi } from '@/api/marketing/visits'
import { cast, expect, spare, start, test } from '@e2e/support'
import { salesCast } from '@server/marketing/cast'
import { openSlice } from './steps'

const root = '/marketing/crm/visit/nationalReports'

test("a province's total of V customers opens just those, and a failed day shows no figures", async ({
  phone,
  page,
  backend,
}) => {
  spare('away', 'whoever comes back needs no other try')
  await phone.signIn(salesCast.administrator)
  await phone.openTile('全国报表')
  const totalOfV = page.getByRole('row', { name: /^合计/ }).getByRole('button').nth(1)
  const inCountry = await totalOfV.innerText()
  await phone.tap('全国')
  await phone.choose('江苏省')
  await expect(totalOfV).not.toHaveText(inCountry)
  const figure = Number(await totalOfV.innerText())
  await totalOfV.click()

  await expect(phone.button('V钻+4')).toBeVisible()
  await expect(phone.button('江苏省')).toBeVisible()
  await expect(phone.card('分类分级')).toHaveCount(figure)
  await expect(phone.card(/分类分级：V.*省市区：江苏省/)).toHaveCount(figure)

  await phone.pressBack()
  await backend.rule({ path: 'queryNationalReport', status: 500, body: {}, times: 1 })
  await phone.tap('12月16日')
  await phone.choose('2026年', '12月', '13日')
  await phone.expectToast('获取全国报表数据失败')
  await expect(phone.button('12月13日')).toBeVisible()
  await expect(phone.button(/^客户总数/)).toHaveText(/客户总数\s*-$/)

  await phone.tap('重试')
  await expect(phone.button(/^客户总数/)).toHaveText(/\d+$/)
  await expect(phone.button('全国')).toBeVisible()
  await expect(phone.text('考勤合格率')).toBeHidden() // 13 December is a Sunday, without attendance
})

test('a visit that has missed its goal stands behind that slice', async ({ phone, page, backend }) => {
  const chen = backend.as(cast.salesperson)
  const { id: customerId } = await chen(salesBook.addCustomer, { customerCate: 2, name: '未谈成车队' })
  const id = await chen(salesVisitApi.newAddVisit, {
    visitType: 3,
    version: 3,
    customerId,
    address: { address: '江南大道1号', actTime: `${start}:00` },
    goalList: [{ goal: '回款跟进' }],
  })
  await chen(salesVisitApi.newVisitStart, { id })
  await chen(salesVisitApi.newVisitUpdate, {
    id,
    finishVisit: 1,
    visitContent: '客户暂缓付款',
    goalList: [{ goal: '回款跟进', flag: 0 }],
  })

  await phone.signIn(salesCast.administrator, `${root}/index`)
  await phone.tap('拜访详情')
  await phone.tap('拜访目的')
  await openSlice(phone, 'second', '目标达成明细')
  await expect(phone.tab('目的未达成')).toHaveAttribute('aria-selected', 'true')
  await expect(page.getByRole('row', { name: /陈立.*未谈成车队 否/ })).toBeVisible()

  await backend.rule({ path: 'queryVisitDetail', status: 500, body: {} })
  await phone.open(`${root}/visitDetail`)
  await phone.expectToast('查询详情失败')
  await expect(phone.button('重试').last()).toBeVisible()
  await expect(page.getByRole('img', { name: /^工作标签/ })).toHaveCount(0)
})

test("the plan's changes open for the chosen branch, and absentees for a region", async ({ phone, page }) => {
  await phone.signIn(salesCast.administrator, `${root}/planDetail`)
  await phone.tap('选择年月')
  await phone.choose('2027年', '1月')
  await expect(phone.button('1月')).toBeVisible()
  await expect(phone.card('需求时间').first()).toContainText('2027-01')
  await expect(phone.card('需求时间：2026-12')).toHaveCount(0)

  await phone.tap('全国')
  await phone.choose('华南分公司')
  await phone.tap(/目标客户更换情况\s*1家/)
  await expect(phone.text('本月1人申请变更了目标客户')).toBeVisible()
  await expect(phone.button('华南分公司')).toBeVisible()
  await phone.tap(/^叶嘉欣/)
  await expect(phone.text('客户新签了一条运输线路')).toBeVisible()

  await phone.open(`${root}/sales`)
  await phone.tap('华东分公司的省区')
  const absent = page
    .getByRole('row', { name: /^浙江省区/ })
    .getByRole('button')
    .last()
  const figure = await absent.innerText()
  await absent.click()
  await expect(phone.text(`旷工人员（${figure}人）`)).toBeVisible()
  await expect(page.getByRole('row', { name: /^陈立/ })).toBeVisible()
})
