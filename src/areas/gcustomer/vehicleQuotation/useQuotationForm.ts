import { computed, reactive } from 'vue'
import type { Id } from '@/api/customerBook'
import {
  initCompanyList,
  initPageInfo,
  isCif,
  portChecks,
  queryEchoInfo,
  tradeTypes,
} from '@/api/gcustomer/vehicleQuotation'
import { messageOf } from '@/api/operation'
import { useSubmit } from '@/kit/form/useSubmit'
import { useUnsaved } from '@/kit/form/useUnsaved'
import { useRecord } from '@/kit/page/useRecord'
import type { Check } from '@/utils/checks'

export interface Option {
  name: string
  choose: () => unknown
}

export interface Choice {
  label: string
  value: string
  /** The name of the chosen option, where `value` is shorter. */
  chosen?: string
  options: Option[]
  /** The choices that must come before. */
  needs?: Check[]
}

const truckName = ({ vehicleModelName, hostCode }: { vehicleModelName: string; hostCode: string }) =>
  `${vehicleModelName}(${hostCode})`
const noTruck = () => ({ hostCode: '', vehicleModelName: '', departurePort: '', destinationPort: '' })

/** The choices that lead to a price. Each empties those that depend on it. */
export function useQuotationForm() {
  const chosen = reactive({
    form: {
      companyId: '' as Id,
      companyName: '',
      salesRegion: '',
      productCategory: '',
      tradeType: tradeTypes.fobDap,
      ...noTruck(),
    },
    /** The ports of the chosen truck. */
    ports: {} as { departurePort?: string[]; destinationPort?: string[] },
  })
  const { form } = chosen

  function resetTruck(choice: Partial<typeof form>) {
    Object.assign(form, noTruck(), choice)
    chosen.ports = {}
  }
  const chooseCompany = (company: Partial<typeof form>) =>
    resetTruck({ ...company, salesRegion: '', productCategory: '' })

  const companies = useRecord(async () => (await initCompanyList()) || [], {
    loaded: ([first]) => chooseCompany(first),
  })
  useUnsaved('exportPrice', () => (companies.data ? chosen : undefined), { asks: false })
  const offer = useRecord(() => (form.companyId ? initPageInfo({ companyId: form.companyId }) : undefined), {
    watch: () => form.companyId,
  })

  const { submit } = useSubmit()
  function chooseHostCode(hostCode: string) {
    const { companyId, companyName, salesRegion, productCategory } = form
    return submit({
      loading: '加载中',
      send: () => queryEchoInfo({ companyId, companyName, salesRegion, productCategory, hostCode }),
      failed(error) {
        resetTruck({})
        return messageOf(error, '网络超时')
      },
      next({ vehicleModelName = '', ...found }) {
        Object.assign(form, { hostCode, vehicleModelName })
        chosen.ports = { ...chosen.ports, ...found }
      },
    })
  }

  const needsRegion = (): Check => [!form.salesRegion, '请先选择销售地区']
  const needsCategory = (): Check => [!form.productCategory, '请先选择车型大类']
  const needsTruck = (): Check[] => [needsRegion(), needsCategory(), [!form.hostCode, '请先选择主机编码']]

  const truckRows = computed((): Choice[] => {
    const regions = offer.data?.salesRegionAndHostCode ?? []
    const categories =
      regions.find(one => one.salesRegion === form.salesRegion)?.productCategoryAndHostCode ?? []
    const trucks =
      categories.find(one => one.productCategory === form.productCategory)?.hostCodeAndVehicleModelName ?? []
    return [
      {
        label: '子公司',
        value: form.companyName,
        options: (companies.data ?? []).map(one => ({
          name: one.companyName,
          choose: () => chooseCompany(one),
        })),
      },
      {
        label: '销售地区',
        value: form.salesRegion,
        needs: [[!form.companyId, '请先选择子公司']],
        options: regions.map(({ salesRegion }) => ({
          name: salesRegion,
          choose: () => resetTruck({ salesRegion, productCategory: '' }),
        })),
      },
      {
        label: '车型大类',
        value: form.productCategory,
        needs: [needsRegion()],
        options: categories.map(({ productCategory }) => ({
          name: productCategory,
          choose: () => resetTruck({ productCategory }),
        })),
      },
      {
        label: '主机编码',
        value: form.hostCode,
        chosen: trucks.filter(one => one.hostCode === form.hostCode).map(truckName)[0],
        needs: [needsRegion(), needsCategory()],
        options: trucks.map(one => ({
          name: truckName(one),
          choose: () => chooseHostCode(one.hostCode),
        })),
      },
    ]
  })

  const portRow = (label: string, field: 'departurePort' | 'destinationPort'): Choice => ({
    label,
    value: form[field],
    needs: needsTruck(),
    options: (chosen.ports[field] ?? []).map(name => ({ name, choose: () => (form[field] = name) })),
  })
  const portRows = computed(() => [
    portRow('出发港口', 'departurePort'),
    ...(isCif(form.tradeType) ? [portRow('到达港口', 'destinationPort')] : []),
  ])

  const checks = () => [...needsTruck(), ...portChecks(form)]

  return { form, companies, truckRows, portRows, checks }
}
