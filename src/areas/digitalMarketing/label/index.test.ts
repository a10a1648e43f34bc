import { expect, test, vi } from 'vitest'
import { chosenLabels } from '@/areas/digitalMarketing/components/chosenLabels'
import { endApp, mountPage } from '@/testing/page'
import { cast } from '@server/core/cast'
import { leads } from '@server/digitalMarketing/records'
import { signInAs } from '@server/testing'
import Labels from './index.vue'

test('labels that were chosen but not handed back are there again after the phone has ended the app', async () => {
  const { id: ownerId } = await signInAs(cast.salesperson)
  const clueId = String(leads.all(one => one.ownerId === ownerId)[0].id)
  async function open() {
    const page = await mountPage(Labels, { clueId })
    await vi.waitUntil(() => page.find('[aria-pressed]').exists())
    return page
  }
  const label = (await open()).findAll('[aria-pressed=false]').at(-1)!
  await label.trigger('click')
  await endApp()
  const again = await open()
  const chosen = again.findAll('[aria-pressed=true]').map(one => one.text())
  expect(chosen).toContain(label.text())
  await again.tap('确认提交')
  expect(
    chosenLabels(clueId)
      .get()
      ?.selectList.map(one => one.name),
  ).toContain(label.text())
})
