/*
 * Gives the random test run a step that opens a to-do, and reads that check whether the to-do and
 * wallet endpoints agree with each other. Each picks a person by the dice, asks several endpoints
 * as that person, and compares the answers instead of expecting fixed values.
 */
import { sumBy } from 'es-toolkit'
import { expect } from 'vitest'
import * as todos from '@/api/office/myTodo'
import * as wallet from '@/api/office/myWallet'
import { cast } from '@server/core/cast'
import { inDays } from '@server/core/clock'
import type { RandomWork } from '@server/randomWork'
import { person } from '@server/testing'

const people = [cast.stationManager, cast.serviceAdvisor, cast.salesperson, cast.headquarters].map(person)
/**
 * One page large enough to hold whole lists, since the sums and counts below need every entry.
 */
const everything = { pageNum: 1, pageSize: 10_000 }
/**
 * Whole cents compare exactly, where sums of fractions don't: 0.1 + 0.2 yuan gives 30.
 */
const cents = (yuan: number) => Math.round(yuan * 100)

export const randomWork: RandomWork = {
  steps: {
    async 'open a to-do'(dice) {
      const who = dice.oneOf(people)
      const { list } = await who(todos.myTodoList, { queryType: 'MY_PENDING', condition: '', ...everything })
      const { id } = dice.oneOf(list)
      await who(todos.myTodoRead, { id })
      const after = await who(todos.myTodoList, { queryType: 'MY_ALL', condition: '', ...everything })
      // A to-do that is no longer listed passes too.
      expect(after.list.find(one => one.id === id)?.isRead ?? 'Y').toBe('Y')
    },
  },
  reads: {
    async 'read the wallet'(dice) {
      const who = dice.oneOf(people)
      const bill = {
        month: inDays(1 - dice.upTo(60)).slice(0, 7),
        accountType: dice.oneOf(['', 'CREDIT', 'JSB_WALLET'] as const),
      }
      const { list } = await who(wallet.mothTrades, { ...bill, ...everything })
      // A month without statistics counts as zero, so its list must add up to zero as well.
      const { totalIn = 0, totalOut = 0 } = (await who(wallet.mothStatistics, bill)).data ?? {}
      // This holds only if `payAmount` carries a sign: 100 in and 30 out must add up to 70.
      expect(cents(totalIn - totalOut)).toBe(sumBy(list, one => cents(one.payAmount)))
      const { overdraft, usedCredit, availableCredit } = (await who(wallet.creditAccount)).data!
      expect(cents(usedCredit) + cents(availableCredit)).toBe(cents(overdraft))
      expect((await who(wallet.walletAccount)).data!.creditAccount!.canUseBalance).toBe(availableCredit)
    },
    async 'read what is to be done'(dice) {
      const who = dice.oneOf(people)
      const [all, pending, finished] = await Promise.all(
        (['MY_ALL', 'MY_PENDING', 'MY_FINISH'] as const).map(
          async queryType => (await who(todos.myTodoList, { queryType, condition: '', ...everything })).list,
        ),
      )
      const ids = (some: todos.TodoItem[]) => some.map(one => one.id)
      expect(ids(finished).filter(id => ids(pending).includes(id))).toEqual([])
      // `MY_ALL` may hold more than the two others, namely the person's own requests.
      expect(ids(all)).toEqual(expect.arrayContaining(ids([...pending, ...finished])))
      const { data } = await who(todos.myTodoStatistics)
      expect(data).toMatchObject({
        pendingCount: pending.length,
        unReadCount: pending.filter(one => one.isRead === 'N').length,
      })
    },
  },
}
