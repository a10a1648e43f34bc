/*
 * Checks that adding a model in the picker keeps a chosen one that the working conditions don't
 * suggest. A small component joins `useModels` to the real `LeadPicker`, and both work on the same
 * reactive lead.
 */
import { expect, test } from 'vitest'
import { defineComponent, h, reactive, ref } from 'vue'
import { getMyClueDetail } from '@/api/digitalMarketing/leads'
import LeadPicker from '@/areas/digitalMarketing/clue/myClues/components/LeadPicker.vue'
import { mountPage } from '@/testing/page'
import { cast } from '@server/core/cast'
import { leads } from '@server/digitalMarketing/records'
import { signInAs } from '@server/testing'
import { useModels } from './useModels'

test('a model that no longer suits the working conditions stays chosen when another is added', async () => {
  const { id: ownerId } = await signInAs(cast.salesperson)
  const { id } = leads.find(one => one.ownerId === ownerId && one.intention.intentionCarType === '200')!
  // The condition is set before `useModels` starts watching, so it doesn't count as a change that
  // could drop models.
  const lead = reactive({ ...(await getMyClueDetail({ id: String(id) })), workingConditionId: '4' })
  const picker = ref<InstanceType<typeof LeadPicker>>()
  const page = await mountPage(
    defineComponent(() => {
      // `reactive` unwraps the computed refs, so `models.options` is a plain list.
      const models = reactive(useModels(lead, () => false))
      return () => h(LeadPicker, { ref: picker, lead, models: models.options })
    }),
  )
  picker.value!.open('select_car')
  await page.shows('KT380')
  const added = page.choice('KT380 载货车')
  await added.trigger('click')
  await page.tap('确认')
  // Ids and names must keep the same order, since `useModels` pairs them by position.
  expect(lead).toMatchObject({
    intentionCarType: '200,201',
    intentionCarTypeName: 'KT500 牵引车,KT380 载货车',
  })
})
