import { mapValues } from 'es-toolkit'
import { computed, reactive } from 'vue'
import type { ResultHandlers } from './results'
import { customerCates, type Code } from '@/api/customerBook'
import { complain } from '@/kit/form/complain'
import { usePage, usePageQuery } from '@/runtime/usePage'
import { emptyForm, type CustomerForm, type PageType } from './customerForm'
import { requestOf, type MergeChoice } from './customerRequest'
import { addressOf, categoryOf, nameOf, type Market, type FieldName } from './market'
import { typeQuestion } from './typeCheck'
import { useDuplicates } from './useDuplicates'
import { useFieldRules } from './useFieldRules'
import { useFirstContact } from './useFirstContact'
import { useLoadedCustomer } from './useLoadedCustomer'

export type CustomerFormModel<Form extends CustomerForm = CustomerForm> = ReturnType<
  typeof useCustomerForm<Form>
>

/** Returns the customer form of a market: its fields, its dictionaries, and the rules that lead to a save. */
export function useCustomerForm<Form extends CustomerForm>(market: Market<Form>, pageType: PageType) {
  const page = usePage()
  const query = usePageQuery(`${market.root}/client/customDetail`)
  /** A customer of the regional pool can only be read. */
  const inPool = query.regionalCustomer === '1'

  const form = reactive({ ...emptyForm(pageType), ...market.ownFields, ...market.formOnlyFields }) as Form
  const params = Object.assign(form.params, market.ownParams?.())
  form.customerCate = params.customerCate = query.customerCate || customerCates.scene

  const category = computed(() => categoryOf(market, form))
  const companyName = computed(() => nameOf(market, form))
  const address = computed(() => addressOf(market, form))
  const { dictionaries, required, rules, pickerConfirm, textOf, levelName } = useFieldRules(market, form)
  const isLocked = (field: FieldName) => !form.canModify || Boolean(market.isLocked(form, field))
  /** Returns properties for the row of a field. It is required `always`, or where the server says so. */
  const stateOf = (field: FieldName, always = false) => ({
    required: (always || required[field]) && !isLocked(field),
    disabled: isLocked(field),
  })

  /** Chooses another company, and resets the facts about the last one. */
  function setCompany(invoiceName = '', eid = '') {
    Object.assign(form, market.blankCompanyFacts())
    Object.assign(form.query, { invoiceName, eid })
  }

  /** How the form takes the results of other pages. The page passes this to `onResults`, with its own. */
  const results: ResultHandlers = {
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
    ...(mapValues(
      market.results(pageType),
      take => (result: never) => take!(form, result),
    ) as ResultHandlers),
  }

  const loaded = useLoadedCustomer(market, form, inPool)
  const { merge, handleCanMergeCustomer } = useDuplicates(market, form)

  /** Returns the first check that the form fails, among those for its category, its page and the fields that aren't locked. */
  const failedCheck = () =>
    market.checks.find(
      ({ field, fails, ifRequired, categories = [form.customerCate], page: onlyOn = pageType }) =>
        categories.includes(form.customerCate) &&
        onlyOn === pageType &&
        (!ifRequired || required[field]) &&
        !isLocked(field) &&
        fails(form),
    )

  /** Runs the checks and questions of a save. Returns nothing if the save ends. */
  async function checkRequiredData(
    validateTabs: () => boolean | Promise<boolean>,
  ): Promise<MergeChoice | undefined> {
    if (rules.status === 'loading') await page.loading('加载中', rules.retry)
    // Whoever can't change the customer has only the tabs checked.
    const mayChange = form.canModify && !loaded.hasLostRights.value
    const failed = mayChange ? failedCheck() : undefined
    if (failed) {
      failed.afterwards?.(form)
      if (category.value?.hasAddressTab && ['region', 'address'].includes(failed.field))
        params.tabIndex = market.tabs[pageType].list.find(one => one.pane === 'tabCustomerAddress')!.navIndex
      complain(failed.text, failed.about)
      return undefined
    }
    if (!(await validateTabs())) return
    if (!mayChange) return {}
    const canMerge = [form.customerCate, params.detailsCustomerCate || form.customerCate].every(code =>
      market.mergeable.includes(code),
    )
    const mergeChoice = canMerge ? await handleCanMergeCustomer() : {}
    if (!mergeChoice || mergeChoice.mergeCustomerId || !market.checksType?.(form)) return mergeChoice
    const content = await page.loading('加载中', () => typeQuestion(market.api, form, textOf('type')))
    return !content || (await page.modal({ content })) ? mergeChoice : undefined
  }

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
    textOf,
    levelName,
    merge,
    results,
    setCompany,
    isLocked,
    pickerConfirm,
    ...loaded,
    takeContactPhone: useFirstContact(market, form, pageType),
    checkRequiredData,
    getReqData: (mergeChoice?: MergeChoice) => requestOf(market, form, levelName.value, mergeChoice),
  }
}
