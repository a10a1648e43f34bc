import { expect, test } from 'vitest'
import { defineComponent, h, reactive } from 'vue'
import { mountPage } from '@/testing/page'
import { useRemoval } from './useRemoval'

const blank = () => ({ id: 7, isAdd: true, remark: '', photos: [] as ({ url: string } | File)[] })

test.each([
  ['a new one goes at once', {}, [], 1],
  ['one with a typed text stays until the user agrees', { remark: '300' }, ['取消'], 2],
  ['one with a photo goes once he does', { photos: [{ url: 'a.jpg' }] }, ['确定'], 1],
  ['one whose photo is still to be sent stays, too', { photos: [new File([], 'a.jpg')] }, ['取消'], 2],
])('of the entries in a form, %s', async (_, entered, answers, left) => {
  const entries = reactive([{ ...blank(), ...entered }, blank()])
  const page = await mountPage(
    defineComponent(() => {
      const remove = useRemoval()
      return () => h('button', { onClick: () => remove(entries, entries[0], '保单1') }, '删除')
    }),
  )
  await page.tap('删除')
  expect(page.text().includes('确认要删除保单1吗？')).toBe(answers.length > 0)
  for (const answer of answers) await page.tap(answer)
  expect(entries).toHaveLength(left)
})
