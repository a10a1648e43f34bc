import { range } from 'es-toolkit'
import { expect, it } from 'vitest'
import type { ServerError } from '@/api/operation'
import { openTasks } from './core/approvalFlow'
import { decide, waitingApprovals, withdraw } from './core/approvals'
import { now, setClock } from './core/clock'
import { seedAll, transaction } from './core/database'
import { isWorking, members } from './core/people'
import { todoSources } from './office/todos'
import { dice, type Dice, type RandomWork } from './randomWork'
import { person } from './testing'

const found = import.meta.glob<RandomWork | undefined>('./*/**/testing.ts', {
  eager: true,
  import: 'randomWork',
})

/**
 * A fault comes again with `SEED=… npx vitest run server/randomWork.test.ts`. With `STEPS=…`, all steps are told.
 * `AREA=marketing` takes only the steps of that folder.
 */
const { SEED, STEPS, AREA = '', CI } = process.env
const areas = Object.entries(found).flatMap(([file, area]) => (area && file.includes(AREA) ? area : []))
const steps: [string, RandomWork['steps'][string]][] = [
  ['let time pass', dice => setClock(now() + dice.upTo(30) * 3_600_000)],
  [
    'decide any request, or take it back',
    ({ oneOf, isLucky }) => {
      const request = oneOf(waitingApprovals())
      if (isLucky(0.1)) return withdraw(request.id, members.get(request.applicantId)!)
      return decide(request.id, oneOf(openTasks(request)).account, isLucky(0.7) ? 'completion' : 'reject')
    },
  ],
  ...areas.flatMap(area => Object.entries(area.steps)),
]
const leads: RandomWork['todos'] = Object.assign({}, ...areas.map(area => area.todos))
/** Other steps on each run, but a release isn't left to chance. */
const seed = Number(SEED) || (CI ? 1 : Math.floor(Math.random() * 1_000_000))
const count = Number(STEPS) || 300

/** A refusal tells why. Anything else that is thrown is a fault. */
async function outcomeOf(take: RandomWork['steps'][string], chance: Dice) {
  try {
    await take(chance)
    return 'done'
  } catch (error) {
    const { code, message } = error as ServerError
    if (!code || code === 500) throw error
    return message
  }
}

/** Does the work, and undoes it. */
async function tryOut(name: string, work: () => unknown) {
  const undone = new Error('undone')
  const trial = transaction(async () => {
    expect(await work(), name).not.toBe(false)
    throw undone
  })
  await expect(trial, name).rejects.toBe(undone)
}

/** Whoever is asked can at least refuse, and every other to-do leads to a step too. Asking everybody takes long. */
async function checkTodos({ oneOf }: Dice) {
  for (const { id, title, ...request } of waitingApprovals())
    for (const { account } of openTasks({ title, ...request }))
      await tryOut(title, () => void decide(id, account, 'reject'))
  const people = members.all(isWorking)
  for (const member of range(10).map(() => oneOf(people)))
    for (const todo of todoSources.flatMap(source => source(member)))
      if (!todo.finished && leads?.[todo.bizTypeDesc])
        await tryOut(`${member.name}: ${todo.bizTypeDesc} ${todo.title}`, () =>
          leads[todo.bizTypeDesc](todo, person({ memberId: member.id })),
        )
}

it(
  `the books agree after each of ${count} random steps, with SEED=${seed}`,
  { timeout: 60_000 + count * 200 },
  async () => {
    setClock('2030-03-15 10:00')
    seedAll()
    const chance = dice(seed)
    const checks = areas.flatMap(area => Object.values(area.rules).map(begin => begin()))
    const told: string[] = []
    try {
      for (let index = 0; index < count; index++) {
        const [name, take] = chance.oneOf(steps)
        told.push(name)
        told.push(`${told.pop()}: ${await outcomeOf(take, chance)}`)
        for (const check of checks) check()
        if (index % 20 === 0) await checkTodos(chance)
      }
    } catch (cause) {
      throw new Error(`SEED=${seed}, after ${told.length} steps:\n${told.slice(-20).join('\n')}`, { cause })
    }
    if (STEPS) console.log(told.join('\n'))
  },
)
