import { cast, expect, test } from '@e2e/support'

test('the role model for key accounts has three result segments, and none stays under a day that has failed', async ({
  phone,
  backend,
}) => {
  await phone.signIn(cast.salesperson)
  await phone.openTile('营销公司拜访日报')
  await expect(phone.card('大客户部').getByRole('img').first()).toHaveAccessibleName(
    /^结果[\d.]+分：发车数量\d+分，计划准确性\d+分，过程准确性\d+分$/,
  )
  await phone.tap('本月奋斗者规则')
  await phone.answer('本月累计有效拜访时长前10 且有签单')

  await backend.rule({ path: 'queryMonthReport', status: 500, body: {} })
  await phone.tap(/^\d+年\d+月\d+日$/)
  await phone.choose('2026年', '11月', '3日')
  await expect(phone.text('11月累计表现')).toBeVisible()
  await expect(phone.text('加载失败')).toBeVisible()
  await expect(phone.card('大客户部')).toBeHidden()
})
