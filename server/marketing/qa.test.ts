/*
 * Checks that searching for the name of a type or sub-type finds the questions under it.
 */
import { expect, test } from 'vitest'
import { queryQuestionList } from '@/api/marketing/qa'
import { cast } from '@server/core/cast'
import { person } from '@server/testing'

test.each(['typeName', 'sonTypeName'] as const)(
  'a question is found by the heading above it: %s',
  async field => {
    const search = (keyword?: string) =>
      person(cast.salesperson)(queryQuestionList, { keyword, useFlag: 1, pageNum: 1, pageSize: 100 })
    const under = (await search()).list.filter(one => one[field])
    const heading = under[0][field]!
    const found = (await search(heading)).list.map(one => one.id)
    // The result may hold more than these questions, because the keyword is also looked for in the
    // questions and answers themselves.
    expect(found).toEqual(
      expect.arrayContaining(under.filter(one => one[field] === heading).map(one => one.id)),
    )
  },
)
