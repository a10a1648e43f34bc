import { mapValues, pick } from 'es-toolkit'
import { computed, reactive, watch } from 'vue'
import type { Takers } from './results'
import { customerCates, priceOf, type Code, type CustomerRecord } from '@/api/customerBook'
import { useMerge } from '@/kit/form/useMerge'
import { complain } from '@/kit/form/complain'
import { usePage, usePageQuery } from '@/runtime/usePage'
import { addressFields } from '@/utils/regions'
import { emptyForm, isClosed, type CustomerForm, type CustomerParams, type PageType } from './customerForm'
import { requestOf, type Ready } from './customerRequest'
import { fillForm, locked } from './loadedCustomer'
import { addressOf, categoryOf, nameOf, type Market } from './market'
import { typeQuestion } from './typeCheck'
import { useDuplicates } from './useDuplicates'
import { useFieldRules } from './useFieldRules'

export type CustomerFormModel<Form extends CustomerForm = CustomerForm> = ReturnType<
  typeof useCustomerForm<Form>
>

const [sceneCodes, sceneTexts] = [
  ['sceneType', 'sceneName', 'sceneCustomerId'],
  ['sceneTypeName', 'sceneCustomerName', 'editSceneType'],
] as const
const demandFields = ['demandFlag', 'noDemandReason', 'noDemandReasonCode', 'intentionResps'] as const

/** The customer form of a market: its fields, its dictionaries, and the rules that lead to a save. */
export function useCustomerForm<Form extends CustomerForm>(market: Market<Form>, pageType: PageType) {
  const page = usePage()
  const query = usePageQuery(`${market.root}/client/customDetail`)
  /** Shown from the regional pool: nothing can be changed. */
  const inPool = query.regionalCustomer === '1'

  const form = reactive({ ...emptyForm(pageType), ...market.ownFields, ...market.notes }) as Form
  const params = Object.assign(form.params, market.ownParams?.())
  form.customerCate = params.customerCate = query.customerCate || customerCates.scene

  const category = computed(() => categoryOf(market, form))
  const companyName = computed(() => nameOf(market, form))
  const address = computed(() => addressOf(market, form))
  const { dictionaries, required, rules, pickerConfirm, levelName } = useFieldRules(market, form)
  const isLocked = (field: string) => !form.canModify || Boolean(market.isLocked(form, field))
  /** For the row of a field, which has to be filled in `always`, or where the server requires it. */
  const stateOf = (field: string, always = false) => ({
    required: (always || required[field]) && !isLocked(field),
    disabled: isLocked(field),
  })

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

  /** A new person is that contact himself, until the user enters somebody else there. */
  if (pageType === 'add')
    watch(
      () => [form.name, form.phone],
      ([name, phone], [formerName, formerPhone]) => {
        const [contact] = params.contactInfos
        if (form.customerCate !== customerCates.person || contact?.name !== formerName) return
        contact.name = name
        if (contact.phone === formerPhone) contact.phone = phone
      },
    )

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

  const fill = (into: Form, customer: CustomerRecord) =>
    fillForm(market, into, inPool ? locked(customer) : customer)
  function fillAgain(last: Form, customer: CustomerRecord) {
    const now = fill(last, customer)
    // Whoever has lost the right to a change meanwhile hears so from the server: all of it is still sent.
    now.canModify = form.canModify
    now.params.canModify = params.canModify
    return now
  }
  const { begin, catchUp, stored, follow } = useMerge(
    () => form as Form,
    async last => fillAgain(last, await market.api.companyDetail({ id: form.customId })),
    {
      keys: ['labelId'],
      isClosed,
      groups: form => ({
        place: [addressOf(market, form), addressFields],
        scene: [form, [...sceneCodes, ...sceneTexts], pick(form, sceneCodes)],
        demand: [form.params, demandFields, demandOf(form.params)],
        price: [form.params.customerDemandZsyDTO ?? {}, Object.keys(priceOf())],
      }),
    },
  )

  /** With what was added since the load, here or by a colleague: a customer has one open requirement at most. */
  function demandOf({ noDemandReasonCode, intentionResps }: CustomerParams): unknown {
    const known = stored()?.params.intentionResps.map(one => one.id)
    const added = intentionResps.find(one => one.demandFlag && !known?.includes(one.id))
    const trucks = added?.truckRefResps.map(one => [one.predictBuyCarId, one.buyNum])
    return [noDemandReasonCode, added?.predictBuyTime, trucks]
  }

  function takeCustomer(loaded: CustomerRecord) {
    fill(form, loaded)
    params.tempTime = Date.now()
    params.lacksAddress = !address.value.provinceName || !address.value.address
    begin()
  }

  const { merge, handleCanMergeCustomer } = useDuplicates(market, form)

  /** The checks of a save, up to the questions that the user answers. Nothing: the save ends. A request may reject. */
  async function checkRequiredData(
    validateTabs: () => boolean | Promise<boolean>,
  ): Promise<Ready | undefined> {
    if (rules.status === 'loading') await page.loading('加载中', rules.retry)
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
      if (category.value?.hasAddressTab && ['region', 'address'].includes(failed.field))
        params.tabIndex = market.tabs[pageType].list.find(one => one.pane === 'tabCustomerAddress')!.navIndex
      return complain(failed.text, failed.about) as undefined
    }
    if (!(await validateTabs())) return
    if (!form.canModify) return {}
    const canMerge = [form.customerCate, params.detailsCustomerCate || form.customerCate].every(code =>
      market.mergeable.includes(code),
    )
    // Side by side, since each may take seconds.
    const question = market.checksType?.(form) && typeQuestion(market.api, form)
    if (question) question.catch(() => {})
    const ready = canMerge ? await handleCanMergeCustomer() : {}
    if (!ready || ready.mergeCustomerId || !question) return ready
    const content = await page.loading('加载中', () => question)
    return !content || (await page.modal({ content })) ? ready : undefined
  }

  /** Takes the customer for one of another category. */
  function setCategory(code: Code, customerCateName: string) {
    form.customerCate = params.customerCate = String(code)
    form.customerCateName = customerCateName
  }

  return {
    form,
    inPool,
    setCategory,
    dictionaries,
    stateOf,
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
    /** Shows what has become of the customer meanwhile, and keeps what was typed. */
    follow: (customer: CustomerRecord) => follow(last => fillAgain(last, customer)),
    takeContactPhone,
    catchUp,
    /** As it was loaded. */
    stored,
    checkRequiredData,
    getReqData: (ready?: Ready) => requestOf(market, form, stored()?.params, ready),
  }
}
