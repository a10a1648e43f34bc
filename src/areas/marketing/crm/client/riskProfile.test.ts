/*
 * Opens the risk profile with a scripted server, whose answers are used up in order, and records
 * what the page asks. The first test follows a company from the question made of the address,
 * through the confirmation form, to the summed debts. The second one lets the first request fail
 * and repeats it.
 */
import { expect, it } from 'vitest'
import type { RiskProfile } from '@/api/customerBook'
import { shownToast } from '@/runtime/feedback'
import { mountPage } from '@/testing/page'
import { cast } from '@server/core/cast'
import { intercept, signInAs } from '@server/testing'
import RiskProfilePage from './riskProfile.vue'

/**
 * Answers the profile requests from `answers`, one per request, and collects their bodies in
 * `asked`. An undefined entry stands for a server error.
 */
async function openProfile(query: Record<string, string>, answers: (Partial<RiskProfile> | undefined)[]) {
  await signInAs(cast.salesperson)
  const asked: object[] = []
  intercept((url, { body }) => {
    // Returning nothing leaves other requests, such as those for signing in, to the test server.
    if (!url.endsWith('riskProfile')) return
    asked.push(JSON.parse(String(body)))
    const answer = answers.shift()
    // A list that has run out gives undefined as well, so one request too many ends in a 500.
    return answer ? Response.json(answer) : Response.json({}, { status: 500 })
  })
  const page = await mountPage(RiskProfilePage, query)
  return { page, asked }
}

it('wants the data of a company confirmed, and sums up its debts', async () => {
  const known = { companyName: '恒远物流有限公司', companySocialCreditCode: '9133', idCardCode: '3301' }
  const { page, asked } = await openProfile(
    { custType: 'company', customerCompanyName: '恒远物流', phoneNum: '13705700000' },
    [
      { ...known, isNeedForward: true, phoneNumber: '13705700001', salesMethods: '全款' },
      {
        ...known,
        isNeedForward: false,
        riskLevel: 'C',
        custDeptOverdue: [
          { contract_no: 'a', overdue_amount: '1200.5' },
          { contract_no: 'b', overdue_amount: 300, uncollected_amount: 10 },
        ],
      },
    ],
  )
  // The first question is built from the address alone, before the user has confirmed anything.
  expect(asked[0]).toEqual({
    companyName: '恒远物流',
    phoneNum: '13705700000',
    custType: 'company',
    isUserSubmit: false,
  })
  const name = page.get('input[placeholder=请输入公司姓名]')
  await name.setValue('')
  expect(page.get('.missing').text()).toBe('公司名称')
  await name.setValue(known.companyName)
  await page.tap('提交')
  expect(shownToast.value?.message).toBe('校验失败')
  expect(page.get('[data-wrong]').text()).toBe('法人代表姓名')
  // The failed check has sent nothing: the one request is still that of the opening.
  expect(asked).toHaveLength(1)

  await page.get('input[placeholder=请输入法人代表姓名]').setValue('王伟')
  await page.get('input[placeholder=请输入统一社会信用代码]').setValue('9133ma2k')
  await page.tap('提交')
  // The code was typed as 9133ma2k and goes out in capitals. The phone number is the one from the
  // first answer, not the one from the address.
  expect(asked[1]).toMatchObject({
    ...known,
    companySocialCreditCode: '9133MA2K',
    custName: '王伟',
    phoneNum: '13705700001',
    isUserSubmit: true,
  })
  // 1200.5 comes as text and 300 as a number; they must be added as amounts, not joined as text.
  // Only the second contract has an uncollected amount, hence 10.00.
  expect(page.text()).toContain('1,500.50逾期金额')
  expect(page.text()).toContain('10.00未收金额')
})

it('keeps what it has when a request fails, and asks again', async () => {
  const { page } = await openProfile({ custType: 'person', customerCompanyName: '钱卫东' }, [
    undefined,
    { isNeedForward: true },
  ])
  expect(shownToast.value?.message).toBe('网络超时')
  await page.tap('重试')
  // The second answer brings no name, so the field falls back on the one from the address.
  expect(page.get<HTMLInputElement>('input').element.value).toBe('钱卫东')
})
