import { expect, test } from 'vitest'
import { reactive } from 'vue'
import { untouched } from './untouched'

test('an answer fills what nobody has touched, also a second time', () => {
  const form = reactive({ name: '', phone: '1', tags: ['a'], size: 0 })
  const fill = untouched(form)
  form.name = '陈立'
  fill({ name: '周宁', phone: '2', tags: ['b'] })
  expect(form).toEqual({ name: '陈立', phone: '2', tags: ['b'], size: 0 })

  form.tags.push('c')
  fill({ name: '', phone: '', tags: [], size: 3 })
  expect(form).toEqual({ name: '陈立', phone: '', tags: ['b', 'c'], size: 3 })
})
