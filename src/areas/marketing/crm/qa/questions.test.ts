import { expect, it } from 'vitest'
import { getMiniTypeList, questionGroupList } from './questions'

it.each([
  [[], 1],
  [[11], 2],
  [[12, 1], 1],
  [[3, 4, 1], 3],
  [[3, 5], 2],
])('folds types with names of %j letters to %i tabs', (lengths, count) => {
  const types = [2, ...lengths].map((length, id) => ({ id, name: '类'.repeat(length) }))
  expect(getMiniTypeList(types)).toHaveLength(count)
})

it('groups questions in the order in which their types first occur', () => {
  const type = { typeId: 9, typeName: '产品_旧' }
  const groups = questionGroupList([
    { id: 1, ...type, sonTypeId: 2, sonTypeName: '电池' },
    { id: 2 },
    { id: 3, ...type },
  ])
  expect(groups.map(one => [one.title, one.subTypes.map(sub => sub.title)])).toEqual([
    ['产品', ['电池', '']],
    ['', ['']],
  ])
})
