import { shallowRef } from 'vue'
import {
  customerCates,
  responsibilities,
  type CustomerBook,
  type ExistingCustomer,
  type Registry,
  type RegistryRecord,
  type Responsibility,
} from '@/api/customerBook'
import type { VisitOperations } from '@/api/visits'
import type { Stored } from '@/device/storage'
import { useSubmit } from '@/kit/form/useSubmit'
import { useRecord } from '@/kit/page/useRecord'
import { t } from '@/locale'
import { toast } from '@/runtime/feedback'
import { usePage, usePageQuery } from '@/runtime/usePage'
import { results } from './results'

interface Options {
  /** Asks whether to visit this customer, who is the user's own already. */
  ownQuestion: string
  /** The button of the notice that a fleet belongs to a colleague, if not the usual text. */
  noticeButton?: string
  /** The company is only looked up, whosever customer it is. */
  registerOnly?: boolean
}

/**
 * For a company in the register, which the user takes for a new customer or for a visit. If it is a customer already,
 * `existing` tells whose, and the page offers its market's ways to get rights.
 */
export function useRegistry(
  api: CustomerBook & Registry,
  visits: VisitOperations,
  { ownQuestion, noticeButton, registerOnly }: Options,
) {
  const { back, modal, loading, hasGone } = usePage()
  // The same in every market.
  const { regNo, customerCate = '', from } = usePageQuery('/marketing/crm/client/businessInformation')

  const company = useRecord<Partial<RegistryRecord>>(
    async () => (regNo && (await api.getCompanyDetail({ keyword: regNo })).data) || {},
  )
  const existing = shallowRef<ExistingCustomer>({ exsit: false })
  const showExisting = shallowRef(false)
  const withLoading = <T>(request: () => Promise<T>) => loading('加载中', request)

  /** Hands a result to the page below, unless the user has left. */
  function returnResult<Value>(result: Stored<Value>, value: NoInfer<Value>, steps = 1) {
    if (hasGone()) return
    result.set(value)
    back(steps)
  }

  const handOver = ({ name = '', address: companyAddress, creditNo }: Partial<RegistryRecord>) =>
    returnResult(results.businessInformation, { companyName: name, companyAddress, creditNo })

  /** Hands the company over for a new customer, or shows whose customer it is already. */
  async function takeNew(record: Partial<RegistryRecord>) {
    const { name = '' } = record
    const { data } = await withLoading(() => api.existCustomerName({ name, customerCate }))
    if (hasGone()) return
    if (!data.exsit) return handOver(record)
    results.exsitCompany.set({ companyName: name })
    existing.value = data
    showExisting.value = true
  }

  /** Asks whether the visit is to this customer, and hands the answer over. A colleague's fleet can't be visited. */
  async function visitExisting(name: string, whose: Responsibility) {
    const { type, accountName, customerId: id } = whose
    const isOwn = type === responsibilities.own || type === responsibilities.assisted
    const isVisited = await modal({
      content: isOwn ? ownQuestion : `此客户已存在，主责人为${accountName}，是否确定拜访的是此客户?`,
      confirmText: t('common.yes'),
      cancelText: t('common.no'),
    })
    if (!isVisited) return returnResult(results.cancelSelectCompany, { id })
    if (isOwn) return returnResult(results.createCustomerSuccess, { id }, 2)
    if (customerCate === customerCates.scene) {
      // If the server refuses the right to this customer, the page stays open.
      await api.getAuthority({ name }).then(
        () => returnResult(results.createCustomerSuccess, { id }, 2),
        () => {},
      )
    } else if (customerCate === customerCates.fleet) {
      const content = `如需获取此客户，请联系主责人${accountName}将客户转让或是邀请您成为协作人`
      await modal({ content, showCancel: false, ...(noticeButton && { confirmText: noticeButton }) })
      returnResult(results.getCustomerSuccess, whose, 2)
    }
  }

  async function takeCompany(record: Partial<RegistryRecord>) {
    if (registerOnly) return handOver(record)
    if (from !== 'visit') return takeNew(record)
    const { name = '' } = record
    // The phone number is known only if an earlier tap here has found the customer.
    const question = { customerCate, customerName: name, customerPhone: existing.value.phone ?? '' }
    const whose = await withLoading(() => visits.checkCustomerResponsibility(question))
    return whose.type === responsibilities.nobodys ? takeNew(record) : visitExisting(name, whose)
  }

  const { submit } = useSubmit(company)
  const take = () =>
    company.status === 'loading' ? toast('请等待信息返回') : submit({ send: takeCompany, failed: '网络超时' })

  return { company, existing, showExisting, take }
}

/** Returns the register's facts by their labels: about the company, and about its registration. */
export const registryFacts = (one: Partial<RegistryRecord>, numberLabel: string) => ({
  basics: {
    法定代表人: one.operName,
    注册资本: one.registCapi,
    经营状态: one.status,
    成立日期: one.startDate,
    所属行业: one.domainName,
    曾用名: one.historyNames?.map(name => `${name},`).join(''),
  },
  registration: {
    [numberLabel]: one.regNo,
    统一社会信用代码: one.creditNo,
    登记机关: one.belongOrg,
    核准日期: one.checkDate,
    企业类型: one.econKind,
    营业期限: one.termStart || one.termEnd ? `${one.termStart || '-'} 至 ${one.termEnd || '-'}` : '',
    企业地址: one.address,
    经营范围: one.scope,
  },
})
