import { computed, watch, watchEffect } from 'vue'
import {
  calculateReceptionCategory,
  visitorList,
  type BackCompanyInspection,
  type Company,
  type Visitor,
} from '@/api/marketing/returnToCompanyInspection'
import { allRows } from '@/kit/list/allRows'
import { useRecord } from '@/kit/page/useRecord'
import { onShow } from '@/runtime/lifecycle'
import { usePage } from '@/runtime/usePage'
import { latest } from '@/utils/latest'
import { employer, newVisitor, toWire } from './form'

/** The companies on offer. Keeps visitors and reception levels in step with the companies of the application. */
export function useCompanies(form: () => BackCompanyInspection | undefined) {
  const { loading } = usePage()
  const loaded = useRecord(() => allRows(paging => visitorList({ ...paging, name: '' })), { failed: false })
  const offered = computed(() => loaded.data ?? [])
  // The user can add companies in the customer list.
  onShow(loaded.refresh)

  const visiting = () => form()?.basicInfo.customerList ?? []
  const visitors = () => form()?.visitorList ?? []

  watchEffect(() => {
    for (const company of visiting()) {
      company.customerType1 = visiting()[0].customerType1 || company.customerType1
      if (company.customerId)
        company.customerCate ||= offered.value.find(
          one => one.customerId === company.customerId,
        )?.customerCate
    }
  })

  watch(
    () => visiting().map(one => one.customerName),
    names => {
      if (names.length === 1)
        for (const visitor of visitors())
          if (!visitor.companyName) Object.assign(visitor, employer(visiting()[0]))
    },
  )

  /** The visitors of a company whose name is being typed. */
  const renamedVisitors = new Map<Company, Visitor[]>()
  watch(
    () => [...visitors()],
    () => renamedVisitors.clear(),
  )

  /** Removes the visitors whose companies have gone. Named visitors without a company stay. */
  function keepVisitors(staysAt: (companyName: string) => boolean) {
    const kept = visitors().filter(({ companyName, visitorName }) =>
      companyName ? staysAt(companyName) : visitorName,
    )
    const [first] = visiting()
    form()!.visitorList = !kept.length && first?.customerName ? [newVisitor(first)] : kept
  }

  /** Removes the visitors of companies that are no longer in the application. */
  const keepExpected = () => keepVisitors(name => visiting().some(one => one.customerName === name))

  const takeLatest = latest()
  return {
    offered,
    areLoaded: () => loaded.status === 'ready',
    keepExpected,

    /** Whether these companies have visitors with a name. */
    haveVisitors: (some: Company[]) =>
      visitors().some(
        ({ companyName, visitorName }) =>
          companyName && visitorName && some.some(one => one.customerName === companyName),
      ),

    /** Has the server work out the reception level of the company at this position, or of all. */
    async regrade(position?: number) {
      const sent = toWire(form()!)
      const companies = [...visiting()]
      for (const company of position === undefined ? sent.customerList : [sent.customerList[position]])
        company.customerType1 = ''
      keepExpected()
      const graded = loading('加载中...', () => calculateReceptionCategory(sent)).catch(() => [])
      await takeLatest(graded, levels =>
        companies.forEach((company, index) =>
          Object.assign(company, levels[index] && { customerType1: levels[index].customerType1 }),
        ),
      )
    },

    remove(company: Company) {
      visiting().splice(visiting().indexOf(company), 1)
      const { basicInfo } = form()!
      if (basicInfo.companyInfoSupplement === company.companyInfoSupplement)
        basicInfo.companyInfoSupplement = visiting()[0]?.companyInfoSupplement ?? ''
      keepVisitors(name => name !== company.customerName)
    },

    rename(company: Company, name: string) {
      if (!renamedVisitors.has(company))
        renamedVisitors.set(
          company,
          visitors().filter(one => one.companyName === company.customerName),
        )
      for (const visitor of renamedVisitors.get(company)!) visitor.companyName = name
      company.customerName = name
    },

    /** To be called when the user has finished typing the names of the companies. */
    endRenaming: () => renamedVisitors.clear(),
  }
}

export type Companies = ReturnType<typeof useCompanies>
