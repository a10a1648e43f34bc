import { range } from 'es-toolkit'
import { expect, test } from 'vitest'
import { defineComponent, h, reactive } from 'vue'
import { mountPage } from '@/testing/page'
import NumberedCards from './NumberedCards.vue'

test('a card that a colleague deletes while the user is still asked takes no other along', async () => {
  const items = reactive([{ name: '赵敏' }, { name: '钱进' }, { name: '孙立' }])
  const page = await mountPage(
    defineComponent(() => () => h(NumberedCards, { title: '联系人', items, canDelete: () => true })),
  )
  const names = () => items.map(one => one.name)
  const askAboutFirst = () => page.get('.danger').trigger('click')
  await askAboutFirst()
  await page.tap('确定')
  expect(names()).toEqual(['钱进', '孙立'])

  await askAboutFirst()
  items.shift()
  await page.tap('确定')
  expect(names()).toEqual(['孙立'])
})

test('shows the first of hundreds of cards at once, and soon all of them', async () => {
  const items = range(300).map(id => ({ id }))
  const page = await mountPage(defineComponent(() => () => h(NumberedCards, { title: '车辆', items })))
  expect(page.findAll('.card').length).toBeLessThan(50)
  await expect.poll(() => page.findAll('.card').length).toBe(300)
})
