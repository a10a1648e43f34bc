import { costCalcPageList } from '@/api/marketing/capacityCalculation'
import { cast, expect, spare, test } from '@e2e/support'

const root = '/marketing/crm/capacityCalculation'

test('a plan is calculated, edited, copied, compared and shared', async ({ phone, page, backend }) => {
  spare('restart', 'what is ticked in a list is ticked again')
  spare('once', 'a loan that failed to be worked out is so at the next field or the save')
  const saved = async () =>
    (await backend.as(cast.salesperson)(costCalcPageList, { projectTitle: '煤炭', pageNum: 1, pageSize: 10 }))
      .list
  const save = async () => {
    await phone.tap('保存并测算')
    await phone.expectPage(`${root}/calculationResults`)
  }
  const trailerShare = page.getByRole('region', { name: '挂车信息' }).getByLabel('购车首付比例')

  await phone.signIn(cast.salesperson)
  await phone.openTile('场景运营经济测算')
  await phone.pick('意向车型', 'E350')
  await expect(phone.row('单车首付').first()).toContainText('7.8')
  await phone.fill({
    方案名称: '煤炭专线',
    车辆数量: 5,
    挂车单价: 9,
    建桩数量: 2,
    电费单价: 0.6,
    服务费单价: 0.2,
    单边里程: 50,
    单车月运营天数: 26,
    单车日运输趟数: 3,
    平均每趟运输量: 32,
    运输每吨单价含税: 25,
    每公里能耗: 1.4,
    司机工资: 120,
    车辆保险: 20_000,
    管理人员数量: 1,
    管理人员薪酬: 8000,
    其他费用: 0,
  })
  await trailerShare.fill('99')
  await phone.tap('保存并测算')
  await phone.expectToast('请输入年化利率')
  await trailerShare.fill('100')
  await save()
  await expect(page.getByRole('row', { name: '1.车辆总投资' })).toContainText('230.09')

  await phone.tap('重新测算')
  await expect(page.getByRole('region', { name: '挂车信息' }).getByLabel('还款周期')).toHaveValue('0')
  await save()
  expect(await saved()).toHaveLength(1)

  await phone.pressBack()
  await phone.tap('历史记录')
  const loaded = page.waitForResponse(/costCalcDetail/)
  await phone.button('复制', phone.card('煤炭专线')).click()
  await loaded
  await expect(page.getByRole('progressbar')).toBeHidden()
  await phone.fill({ 方案名称: '煤炭二期', 车辆数量: 8 })
  await save()
  expect(await saved()).toHaveLength(2)

  await phone.pressBack()
  await phone.tap('历史记录')
  await page.getByRole('checkbox', { name: '煤炭专线' }).click()
  await phone.tap('方案对比')
  await phone.expectToast('最少选择两个对比方案')
  await page.getByRole('checkbox', { name: '煤炭二期' }).click()
  await phone.tap('方案对比')
  await page.getByRole('checkbox', { name: '隐藏相同项' }).click()
  await expect(page.getByRole('row', { name: '车辆单价' })).toBeHidden()
  await phone.tap('分享')
  const encryptIds = (await saved()).map(plan => plan.encryptId).join(',')
  await expect(page.locator('iframe')).toHaveAttribute(
    'src',
    new RegExp(`encryptIds=${encodeURIComponent(encryptIds)}$`),
  )

  await phone.reload()
  await phone.signIn(cast.provinceManager, `${root}/plansComparison`, { encryptIds })
  await expect(page.getByRole('row', { name: '车辆数量' })).toContainText(/8\s*5/)
  await expect(phone.button('分享')).toBeHidden()
})

test('the way back to the top shows only further down', async ({ phone }) => {
  await phone.signIn(cast.salesperson, `${root}/add`)
  await expect(phone.text('方案名称')).toBeInViewport()
  await expect(phone.button('回到顶部')).toBeHidden()
  await phone.text('其他费用').scrollIntoViewIfNeeded()
  await phone.tap('回到顶部')
  await expect(phone.text('方案名称')).toBeInViewport()
  await expect(phone.button('回到顶部')).toBeHidden()
})
