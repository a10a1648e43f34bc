import { flushPromises } from '@vue/test-utils'
import { defineComponent } from 'vue'
import { shownToast } from '@/runtime/feedback'
import { mountPage } from '@/testing/page'
import type { CustomerForm, PageType } from './customerForm'
import type { Market } from './market'
import { useCustomerForm } from './useCustomerForm'

/** For tests: returns a page with nothing but the form of a customer of this category, its dictionaries loaded. */
export async function mountForm<Form extends CustomerForm>(
  market: Market<Form>,
  page: PageType,
  category: string,
) {
  let used!: ReturnType<typeof useCustomerForm<Form>>
  await mountPage(
    defineComponent(() => {
      used = useCustomerForm(market, page)
      used.form.customerCate = category
      return () => null
    }),
  )
  await flushPromises()
  return Object.assign(used, {
    /** Returns the message of the failed check, with tabs that fail silently. */
    async complaint(): Promise<string | undefined> {
      shownToast.value = undefined
      await used.checkRequiredData(() => false)
      return (shownToast.value as { message: string } | undefined)?.message
    },
  })
}
