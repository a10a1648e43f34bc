import type { Hono } from 'hono'
import { currentStory, type Story } from './clock'
import { endSessionsOfStory } from './session'

/**
 * Lets a test make the back-end misbehave: fail or delay operations, end the story's sessions, set the clock.
 * Each story sends its own name with every request, so stories that run side by side don't disturb each other.
 */
export const storyHeader = 'x-story'

export interface Rule {
  /** Part of the operation's path. */
  path: string
  status?: number
  body?: object
  delay?: number
  /** How many requests it meets; all when left out. */
  times?: number
}

const stories = new Map<string, Story & { rules: Rule[] }>()

function storyOf(name: string) {
  if (!stories.has(name)) stories.set(name, { name, clockOffset: 0, rules: [] })
  return stories.get(name)!
}

/** Runs what a socket of a story asks for: sockets don't send the header. */
export function inStory<T>(name: string, run: () => T): T {
  const story = stories.get(name)
  return story ? currentStory.run(story, run) : run()
}

export function installControl(app: Hono) {
  app.post('/test/rules', async context => {
    storyOf(context.req.header(storyHeader)!).rules.push(await context.req.json<Rule>())
    return context.body(null, 204)
  })
  app.post('/test/clock', async context => {
    const { time } = await context.req.json<{ time: string }>()
    storyOf(context.req.header(storyHeader)!).clockOffset = time ? new Date(time).getTime() - Date.now() : 0
    return context.body(null, 204)
  })
  app.post('/test/revoke', context => {
    endSessionsOfStory(context.req.header(storyHeader)!)
    return context.body(null, 204)
  })
  app.delete('/test', context => {
    stories.delete(context.req.header(storyHeader)!)
    return context.body(null, 204)
  })

  app.use(async (context, next) => {
    const name = context.req.header(storyHeader)
    if (!name) return next()
    const story = storyOf(name)
    const rule = story.rules.find(one => context.req.path.includes(one.path))
    if (rule?.times !== undefined && --rule.times <= 0) story.rules.splice(story.rules.indexOf(rule), 1)
    if (rule?.delay) await new Promise(resolve => setTimeout(resolve, rule.delay))
    if (rule?.status) return context.json(rule.body ?? {}, rule.status as 500)
    return currentStory.run(story, next)
  })
}
