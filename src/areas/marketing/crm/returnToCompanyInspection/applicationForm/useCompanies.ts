import { computed, watch, watchEffect } from 'vue'
import {
  calculateReceptionCategory,
  visitorList,
  type BackCompanyInspection,
  type Company,
  type Visitor,
  type VisitorCompany,
} from '@/api/marketing/returnToCompanyInspection'
import { useRecord } from '@/kit/page/useRecord'
import { onShow } from '@/runtime/lifecycle'
import { usePage } from '@/runtime/usePage'
import { latest } from '@/utils/latest'
import { employer, newVisitor, toWire } from './form'

async function allCompanies() {
  const companies: VisitorCompany[] = []
  for (let pageNum = 1; ; pageNum++) {
    const { list, total } = await visitorList({ pageNum, pageSize: 1000, name: '' })
    companies.push(...list)
    if (!list.length || companies.length >= total) return companies
  }
}

/** The companies on offer, and all that follows when those of the application change. */
export function useCompanies(form: () => BackCompanyInspection | undefined) {
  const { loading } = usePage()
  const loaded = useRecord(allCompanies, { failed: false })
  const offered = computed(() => loaded.data ?? [])
  // The user may have added one in the customer list.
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

  /** Whose company's name is being typed. On its way the name may be empty, or another company's. */
  const followers = new Map<Company, Visitor[]>()
  watch(
    () => [...visitors()],
    () => followers.clear(),
  )

  /** Who is named already, but has no company yet, always stays. */
  function keepVisitors(staysAt: (companyName: string) => boolean) {
    const kept = visitors().filter(({ companyName, visitorName }) =>
      companyName ? staysAt(companyName) : visitorName,
    )
    const [first] = visiting()
    form()!.visitorList = !kept.length && first?.customerName ? [newVisitor(first)] : kept
  }

  /** After another company has taken the place of one. */
  const keepExpected = () => keepVisitors(name => visiting().some(one => one.customerName === name))

  const last = latest()
  return {
    offered,
    /** Until then no company can be called missing. */
    areLoaded: () => loaded.status === 'ready',
    keepExpected,

    /** Whether somebody is named who leaves with these companies. */
    haveVisitors: (some: Company[]) =>
      visitors().some(
        ({ companyName, visitorName }) =>
          companyName && visitorName && some.some(one => one.customerName === companyName),
      ),

    /** Asks for the reception level of the company at this position, or of all. */
    async regrade(position?: number) {
      const sent = toWire(form()!)
      const companies = [...visiting()]
      for (const company of position === undefined ? sent.customerList : [sent.customerList[position]])
        company.customerType1 = ''
      keepExpected()
      const graded = loading('加载中...', () => calculateReceptionCategory(sent)).catch(() => [])
      await last(graded, levels =>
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
      if (!followers.has(company))
        followers.set(
          company,
          visitors().filter(one => one.companyName === company.customerName),
        )
      for (const visitor of followers.get(company)!) visitor.companyName = name
      company.customerName = name
    },

    /** Visitors may now choose their companies anew. */
    endRenaming: () => followers.clear(),
  }
}

export type Companies = ReturnType<typeof useCompanies>
