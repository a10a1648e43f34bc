import { isEqual, mapValues, pick } from 'es-toolkit'
import { computed, reactive, shallowRef } from 'vue'
import type { Takers } from './results'
import {
  formFields,
  type Code,
  type CustomerRecord,
  type CustomerSave,
  type Id,
  type MergeCandidate,
} from '@/api/customerBook'
import type { DictItem } from '@/api/dictionary'
import { useMerge } from '@/kit/form/useMerge'
import { useRecord } from '@/kit/page/useRecord'
import { toast } from '@/runtime/feedback'
import { usePage, usePageQuery } from '@/runtime/usePage'
import { loadDictionaries } from '@/services/dictionaries'
import { kept } from '@/store/stored'
import { maskMiddle } from '@/utils/format'
import {
  addressFields,
  defaultTransport,
  emptyForm,
  fillGaps,
  type CustomerForm,
  type PageType,
} from './customerForm'
import type { Market } from './market'

/** An entry of a picker, with its own text where the picker shows more. */
export interface Entry extends DictItem {
  dicValueInitial: string
}

/** How a save may go on: as it is, or together with a duplicate. */
export type Ready = { mergeCustomerId?: Id }

const numberOf = (code: Code | null | undefined) => (code === '' || code == null ? null : Number(code))

const lock = <T>(entries: T[]) => entries.map(one => ({ ...one, canModify: false }))

/** A customer of the pool is only shown, even to those who may change it. */
const locked = (customer: CustomerRecord): CustomerRecord => ({
  ...customer,
  canModify: false,
  contactInfos: lock(customer.contactInfos ?? []).map(one => ({ ...one, phone: maskMiddle(one.phone) })),
  carTeams: lock(customer.carTeams),
  customerCars: lock(customer.customerCars ?? []),
  intentionResps: lock(customer.intentionResps),
})

export type CustomerFormModel<Form extends CustomerForm = CustomerForm> = ReturnType<
  typeof useCustomerForm<Form>
>

/** The customer form of a market: its fields, its dictionaries, and the rules that lead to a save. */
export function useCustomerForm<Form extends CustomerForm>(market: Market<Form>, pageType: PageType) {
  const page = usePage()
  const query = usePageQuery(`${market.root}/client/customDetail`)
  /** Shown from the regional pool: nothing can be changed. */
  const isPool = query.regionalCustomer === '1'

  const form = reactive({ ...emptyForm(pageType), ...market.ownFields, ...market.notes }) as Form
  const params = Object.assign(form.params, market.ownParams?.())
  form.customerCate = params.customerCate = query.customerCate || '1'

  const dictionaries = shallowRef<Record<string, Entry[]>>({})
  /** What the server requires. After a change of category, what the new one doesn't name stays as it was. */
  const required = reactive<Record<string, boolean>>({})
  let requirements: Record<string, { property: string; required: boolean }[]> = {}

  const category = computed(() => market.categories.find(one => one.code === form.customerCate))
  const companyName = computed(() => (category.value?.isCompany ? form.query.invoiceName : form.name))
  /** Where the address of the category is. */
  const address = computed(() => (category.value?.hasAddressTab ? form.provinceCityAreaObj : form))
  const isLocked = (field: string) => !form.canModify || Boolean(market.isLocked(form, field))
  /** Whether the form marks a field as one to fill in: always, or because the server requires it. */
  const isRequired = (field: string, always = false) => (always || required[field]) && !isLocked(field)

  const levelName = computed(() => {
    const level = market.levelOf(form)
    return dictionaries.value.level?.find(entry => String(entry.dicCode) === level)?.dicValue ?? ''
  })

  /** Without the dictionaries nothing is required, and the form can still be saved. */
  const rules = market.categories.map(({ code }) => `customerConfig_${code}`)
  const types = [...Object.keys(market.dictionaries), ...rules]
  useRecord(() => page.loading('加载中', () => loadDictionaries(market.dictionarySource, types)), {
    failed: '网络超时',
    loaded: takeDictionaries,
  })

  function takeDictionaries(answer: Record<string, DictItem[]>) {
    dictionaries.value = Object.fromEntries(
      Object.keys(market.dictionaries).map(type => [
        type,
        (answer[type] ?? []).map(entry => ({
          ...entry,
          dicType: type,
          dicValue: market.entryText({ ...entry, dicType: type }),
          dicValueInitial: entry.dicValue,
        })),
      ]),
    )
    const textOf = (code: string) => answer[`customerConfig_${code}`]?.[0]?.dicValue
    requirements = Object.fromEntries(
      market.categories.map(({ code, requiresLike = '' }) => [
        code,
        JSON.parse(textOf(code) || textOf(requiresLike) || '[]'),
      ]),
    )
    handleRequiredField()
  }

  function handleRequiredField() {
    for (const rule of requirements[form.customerCate] ?? []) {
      const known = market.requirable.find(
        one => one.property === rule.property && one.categories.includes(form.customerCate),
      )
      if (known) required[known.field] = rule.required
    }
  }

  /** Puts the entry that was chosen in a picker into its field. */
  function pickerConfirm({ dicType = '', dicCode, dicValueInitial }: Entry) {
    const field = market.dictionaries[dicType]
    if (!field) return
    Object.assign(form, { [field]: dicCode, [`${String(field)}Name`]: dicValueInitial })
    if (field === 'sceneType' && String(dicCode) !== '6') form.sceneName = ''
  }

  /** Another company: what was learnt about the one before doesn't hold for it. */
  function setCompany(invoiceName = '', eid = '') {
    Object.assign(form, market.companyFacts())
    Object.assign(form.query, { invoiceName, eid })
  }

  let contactPhone = ''
  /** Whoever isn't a company is reached by the first contact's number, until he has one of his own. */
  function takeContactPhone(phone: string) {
    if (!category.value?.isCompany && form.phone === contactPhone) form.phone = contactPhone = phone
  }

  /** What other pages leave for the form. The page takes them with `onResults`, and adds its own. */
  const results: Takers = {
    customerExistenceIdArr: labels => (params.labels = labels),
    mapLocationData: place => Object.assign(form.provinceCityAreaObj, place),
    cancelSelectCompany: () => setCompany(),
    selectdCeneCustomer({ id, name, sceneType, sceneTypeName }) {
      Object.assign(form, {
        sceneCustomerId: id,
        sceneCustomerName: name,
        sceneType: sceneType ?? '',
        sceneTypeName: sceneTypeName ?? '',
        editSceneType: !sceneTypeName,
      })
    },
    ...(mapValues(market.results(pageType), take => (result: never) => take!(form, result)) as Takers),
  }

  function fill(form: Form, loaded: CustomerRecord) {
    const { params } = form
    const customer = isPool ? locked(loaded) : loaded
    const values = customer as unknown as Record<string, unknown>
    for (const field of Object.keys(form))
      if (field in customer) Object.assign(form, { [field]: values[field] ?? '' })
    form.customId = customer.id
    form.customerCate = String(customer.customerCate)
    const isOwner = customer.accountId === kept.userData.get()?.accountId
    form.canModify = customer.canModify && (isOwner || !market.headIsOwners)
    form.editSceneType = !(customer.sceneCustomerId && customer.sceneTypeName)
    if (market.categories.find(one => one.code === form.customerCate)?.isCompany) {
      Object.assign(form.query, { invoiceName: customer.name, eid: customer.companyId ?? '' })
      form.name = ''
    }
    Object.assign(form.provinceCityAreaObj, pick(form, addressFields))
    for (const field of Object.keys(params) as (keyof typeof params)[])
      if (values[field] != null) Object.assign(params, { [field]: values[field] })
    Object.assign(params, {
      customerCate: form.customerCate,
      detailsCustomerCate: form.customerCate,
      customerId: customer.id,
      remark: customer.remark ?? '',
      transport: { ...defaultTransport(), ...customer.transport },
    })
    fillGaps(params)
    return form
  }

  const { begin, catchUp, stored } = useMerge(
    () => form as Form,
    async last => fill(last, await market.api.companyDetail({ id: form.customId })),
  )
  /** A visit begun from the page writes these too, so a save sends them only if they were changed here. */
  const isAsStored = (field: 'transport' | 'intentionResps') =>
    isEqual(params[field], stored()?.params[field])

  /** The entries that a save may remove. */
  function loadedIds() {
    const tabs = stored()?.params
    const idsOf = (entries: { id?: Id }[]) => entries.flatMap(one => one.id || [])
    return (
      tabs && {
        ...mapValues(pick(tabs, ['contactInfos', 'customerCars', 'carTeams']), idsOf),
        labels: tabs.labels.map(one => one.labelId),
      }
    )
  }

  /** Shows a loaded customer. */
  function takeCustomer(loaded: CustomerRecord) {
    fill(form, loaded)
    params.tempTime = Date.now()
    begin()
    handleRequiredField()
  }

  /** The duplicates that the user decides about, and what the merge popup calls with the choice. */
  const merge = reactive({
    candidates: [] as MergeCandidate[],
    decide: (_choice: Ready | undefined) => {},
  })

  /** Asks whether to merge the customer with one that has the same contacts. Nothing: the save ends. */
  async function handleCanMergeCustomer(): Promise<Ready | undefined> {
    const contacts = params.contactInfos.map(one => ({ ...one, customerId: form.customId }))
    const answer = await page.loading('加载中', () => market.api.canMergeCustomer(contacts))
    if (!answer?.data?.length) return {}
    merge.candidates = answer.data
    const choice = await new Promise<Ready | undefined>(resolve => (merge.decide = resolve))
    merge.candidates = []
    return choice
  }

  /** The checks of a save, up to the questions that the user answers. Nothing: the save ends. A request may reject. */
  async function checkRequiredData(
    validateTabs: () => boolean | Promise<boolean>,
  ): Promise<Ready | undefined> {
    const failed = market.checks.find(
      ({ field, fails, ifRequired, categories = [form.customerCate], page: onlyOn = pageType }) =>
        categories.includes(form.customerCate) &&
        onlyOn === pageType &&
        (!ifRequired || required[field]) &&
        !isLocked(field) &&
        fails(form),
    )
    if (failed) {
      failed.afterwards?.(form)
      return toast(failed.text) as undefined
    }
    if (!(await validateTabs())) return
    if (!form.canModify) return {}
    const canMerge = [form.customerCate, params.detailsCustomerCate || form.customerCate].every(code =>
      market.mergeable.includes(code),
    )
    const ready = canMerge ? await handleCanMergeCustomer() : {}
    if (!ready || ready.mergeCustomerId) return ready
    return ((await market.lastCheck?.(form, page)) ?? true) ? ready : undefined
  }

  /** The fields above the tabs. */
  function headData() {
    const place = pick(address.value, addressFields)
    return {
      ...pick(form, Object.keys({ ...formFields.all, ...market.ownFields }) as (keyof Form)[]),
      phone: category.value?.isCompany ? '' : form.phone,
      companyId: category.value?.isCompany ? form.query.eid : '',
      sceneCustomerId: numberOf(form.sceneCustomerId),
      ...place,
      fullAddress: [place.provinceName, place.cityName, place.areaName, place.address].join(''),
      orgNature: numberOf(form.orgNature),
      orgTrade: numberOf(form.orgTrade),
      orgSale: numberOf(form.orgSale),
      orgBuyNum: numberOf(form.orgBuyNum),
      level: numberOf(market.levelOf(form)),
      source: numberOf(form.source) ?? '',
      classification: numberOf(form.classification) ?? '',
      carTeamNature: ['2', '3'].includes(form.customerCate) && form.sceneCustomerId ? 2 : null,
      ...market.request(form),
    }
  }

  /** What the user can't change isn't sent: somebody else may have changed it meanwhile. */
  function getReqData(ready: Ready = {}): CustomerSave {
    const { customerBlockList, ...tabs } = params
    const painPoints = customerBlockList.filter(
      one => one.id || one.category || one.blockDesc || one.resolveCase,
    )
    const customer = {
      version: 1,
      id: form.customId,
      name: companyName.value,
      customerCate: Number(form.customerCate),
      loadedIds: loadedIds(),
    } as const
    if (!params.canModify) return { ...customer, ...pick(params, ['contactInfos', 'carTeamReqs']) }
    return {
      ...(form.canModify && headData()),
      ...tabs,
      ...(isAsStored('transport') && { transport: undefined }),
      ...(isAsStored('intentionResps') && { intention: null }),
      ...(painPoints.length ? { customerBlockReqs: painPoints } : { customerBlockList: [] }),
      ...customer,
      ...ready,
    } as CustomerSave
  }

  /** Takes the customer for one of another category. */
  function setCategory(code: Code, customerCateName: string) {
    form.customerCate = params.customerCate = String(code)
    form.customerCateName = customerCateName
    handleRequiredField()
  }

  return {
    form,
    isPool,
    setCategory,
    dictionaries,
    isRequired,
    category,
    companyName,
    address,
    levelName,
    merge,
    results,
    setCompany,
    isLocked,
    pickerConfirm,
    takeCustomer,
    takeContactPhone,
    catchUp,
    checkRequiredData,
    getReqData,
  }
}
