/*
 * Gathers the links from the to-dos of all demo people whose first job is in force, cuts off their
 * parameters, and looks each address up among the app's pages.
 */
import { uniq } from 'es-toolkit'
import { expect, test } from 'vitest'
import { myTodoList } from '@/api/office/office'
import { allPages } from '@/areas'
import { link } from '@/runtime/pages'
import { listedActors } from '@server/core/cast'
import { seedAll } from '@server/core/database'
import { person } from '@server/testing'

/** The compiler doesn't know these addresses, and a wrong one opens nothing. */
test("the links of the demo people's to-dos lead to pages", async () => {
  seedAll()
  const everything = { queryType: 'MY_ALL', condition: '', pageNum: 1, pageSize: 1000 } as const
  // Only an explicit `false` rules a job out; a missing flag counts as in force.
  const employed = listedActors().filter(
    ({ jobs: [job] }) => job && job.valid !== false && job.workStatus !== false,
  )
  const answers = await Promise.all(employed.map(actor => person(actor)(myTodoList, everything)))
  const links = answers.flatMap(({ list }) => list.flatMap(todo => todo.appUrl || []))
  const addresses = uniq(links.map(text => link(text).split('?')[0]))
  // Without this, the test would also pass if no to-do had a link at all.
  expect(addresses).not.toEqual([])
  expect(addresses.filter(address => !allPages[address])).toEqual([])
})
