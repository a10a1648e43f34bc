import { expect, test, vi } from 'vitest'
import { getLabelList } from '@/api/digitalMarketing/options'
import { changeTagList } from '@/areas/digitalMarketing/components/chosenLabels'
import { endApp, mountPage } from '@/testing/page'
import { cast } from '@server/core/cast'
import { leads } from '@server/digitalMarketing/records'
import { signInAs } from '@server/testing'
import Labels from './index.vue'

async function ownLead() {
  const { id: ownerId } = await signInAs(cast.salesperson)
  const clueId = String(leads.all(one => one.ownerId === ownerId)[0].id)
  async function open() {
    const page = await mountPage(Labels, { clueId })
    await vi.waitUntil(() => page.find('[aria-pressed]').exists())
    return page
  }
  return { clueId, open }
}

test('labels that were chosen but not handed back are there again after the phone has ended the app', async () => {
  const { open } = await ownLead()
  const label = (await open()).findAll('[aria-pressed=false]').at(-1)!
  await label.trigger('click')
  await endApp()
  const again = await open()
  const chosen = again.texts('[aria-pressed=true]')
  expect(chosen).toContain(label.text())
  await again.tap('确认提交')
  expect(changeTagList.get()?.selectList.map(one => one.name)).toContain(label.text())
})

test('so are those that the note had been given before', async () => {
  const { clueId, open } = await ownLead()
  const [before, now] = (await getLabelList()).categoryLabelList.at(-1)!.labelList
  const note = { clueId, labelIds: [before.id], defineLabel: '急用车', selectList: [before] }
  changeTagList.set(note)
  await (await open()).tap(now.name)
  await endApp()
  await (await open()).tap('确认提交')
  expect(changeTagList.get()).toEqual({
    ...note,
    labelIds: [before.id, now.id],
    selectList: [before, now],
  })
})
