import { delay } from 'es-toolkit'
import type { Hono } from 'hono'
import { setCookie } from 'hono/cookie'
import { parse } from 'hono/utils/cookie'
import type { Audience } from '@/api/audience'
import { signInToLastOrg } from '@server/shell/answers'
import { setClock } from './clock'
import { inDataSet, perDataSet, type DataSet } from './dataSet'
import { members, users } from './people'
import { endAllSessions } from './session'
import { worksAs } from './standing'

/**
 * Each story sends its own name with every request, and so gets a data set of its own. Under `/test` it can
 * make the back-end misbehave there: fail or delay operations, end the sessions, set the clock.
 */
const storyHeader = 'x-story'

export interface Rule {
  /** Part of the operation's path. */
  path: string
  status?: number
  body?: object
  delay?: number
  /** How many requests the rule applies to. By default all. */
  times?: number
}

const held = globalThis as { korvelStories?: Map<string, DataSet> }
const stories = (held.korvelStories ??= new Map<string, DataSet>())

const rules = perDataSet<Rule[]>('rules', () => [])

/** A browser adds no header of ours when it opens a socket, so the story's name comes back in a cookie. */
export const dataSetOfSocket = (cookies = '') => stories.get(parse(cookies)[storyHeader])

export function installControl(app: Hono) {
  app.use((context, next) => {
    const name = context.req.header(storyHeader)
    if (!name) return next()
    if (!stories.has(name)) stories.set(name, new Map())
    setCookie(context, storyHeader, name)
    return inDataSet(stories.get(name)!, next)
  })

  app.post('/test/rules', async context => {
    rules().push(await context.req.json<Rule>())
    return context.body(null, 204)
  })
  app.post('/test/clock', async context => {
    const { time } = await context.req.json<{ time?: string }>()
    setClock(time || Date.now())
    return context.body(null, 204)
  })
  // Signs one of the cast in, and answers as a sign-in does.
  app.post('/test/session', async context => {
    const { memberId } = await context.req.json<{ memberId: number }>()
    const { userId, orgId } = members.get(memberId)!
    return context.json(signInToLastOrg(users.get(userId)!, orgId))
  })
  // The members who may open a page, for the story that opens all pages.
  app.post('/test/audience', async context => {
    const { audience } = await context.req.json<{ audience: Audience }>()
    const admitted = members.all(one => worksAs(audience, one))
    return context.json(admitted.map(({ id }) => id))
  })
  app.post('/test/revoke', context => {
    endAllSessions()
    return context.body(null, 204)
  })
  app.delete('/test', context => {
    stories.delete(context.req.header(storyHeader)!)
    return context.body(null, 204)
  })

  app.use(async (context, next) => {
    const rule = rules().find(one => context.req.path.includes(one.path))
    if (rule?.times !== undefined && --rule.times <= 0) rules().splice(rules().indexOf(rule), 1)
    if (rule?.delay) await delay(rule.delay)
    if (rule?.status) return context.json(rule.body ?? {}, rule.status as 500)
    return next()
  })
}
