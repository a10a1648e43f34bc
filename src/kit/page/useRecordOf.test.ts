import { expect, test } from 'vitest'
import { defineComponent, ref } from 'vue'
import { mountPage, switchApps } from '@/testing/page'
import { useRecordOf } from './useRecordOf'

test('what is shown stays with its choice until that of another one has come', async () => {
  const month = ref('May')
  const answers: Record<string, () => Promise<string | undefined>> = {
    May: async () => 'figures of May',
    June: () => Promise.reject({}),
  }
  let figures!: ReturnType<typeof useRecordOf<string, string | undefined>>
  await mountPage(
    defineComponent(() => {
      figures = useRecordOf(month, asked => answers[asked]())
      return () => null
    }),
  )
  const shown = () => [figures.shown.value, figures.record.data?.content]
  await expect.poll(shown).toEqual(['May', 'figures of May'])
  await figures.turnTo('June')
  await switchApps() // a failed load ends the turn to June
  expect(shown()).toEqual(['May', 'figures of May'])

  let arrive!: (figures: string) => void
  answers.June = () => new Promise(resolve => (arrive = resolve))
  const turned = figures.turnTo('June')
  await expect.poll(() => arrive).toBeDefined()
  expect(shown()).toEqual(['May', 'figures of May'])
  arrive('figures of June')
  await turned
  expect(shown()).toEqual(['June', 'figures of June'])

  answers.July = () => Promise.reject({})
  month.value = 'July' // as at the end of a month
  await switchApps()
  expect(shown()).toEqual(['June', 'figures of June'])
  answers.July = async () => undefined
  await switchApps()
  expect(shown()).toEqual(['July', undefined])
})
