/*
 * Opens the wanted pages of each subject on a phone and checks what they show. A page is first
 * opened with its example, then, depending on the environment, photographed, opened against a
 * failing server and opened with bad queries; tapping through the pages comes last. Problems are
 * collected in a list instead of thrown, so one broken page doesn't keep the others from being
 * seen, and the story fails at its end if the list has entries. The pages of a story share one
 * phone and its session, so they run strictly one after another.
 */
import { chunk } from 'es-toolkit'
import { link } from '@/runtime/pages'
import { cast, expect, test, type Backend } from '@e2e/support'
import type { Somebody } from '@e2e/support/backend'
import { withQuery } from '@e2e/support/phone'
import { overlay } from './controls'
import type { Found } from './examples'
import { exploring } from './opened'
import { album, noteFindings, takePictures, takeRest } from './pictures'
import { settling, sight, type Sight } from './sight'
import { stopsBySubject, type Stop } from './stops'

// The tour takes a picture of each failed opening itself.
test.use({ screenshot: 'off' })
if (album) test.use({ permissions: ['geolocation'], geolocation: { longitude: 120.15, latitude: 30.27 } })
if (process.env.ENGLISH) test.use({ locale: 'en-US' })

/**
 * Matches whatever text a refusal has, so refused requests are forgiven where they are to be
 * expected. Faults and thrown errors still count.
 */
const anyRefusal = /./
/**
 * Neither a number nor JSON, and its % starts no valid escape, so a page that decodes it once too
 * often throws.
 */
const nonsense = 'zz%{"'
/** Where a visitor stands before a page opens. It asks the server nothing. */
const quietPage = '/pages/my/threeInfo'

/**
 * An example's `as` wins outright. Otherwise the visitor stays if the audience admits them, and
 * gives way to the first member admitted if not. The error for an empty audience is thrown outside
 * `attempt`, so it ends the visit to that page.
 */
async function visitorOf({ as, visitor = cast.serviceAdvisor, audience }: Stop, backend: Backend) {
  if (as || !audience) return as ?? visitor
  const admitted = await backend.admitted(audience)
  if (!admitted.length) throw new Error('Nobody in the demo data gets its tile.')
  return admitted.includes(visitor.memberId) ? visitor : { memberId: admitted[0] }
}

// Starting the app costs more than opening a page, so a subject's pages share a story.
for (const [subject, all] of await stopsBySubject(new RegExp(process.env.TOUR ?? ''))) {
  // For example, 30 pages make stories of 12, 12 and 6, and the later two get (2) and (3) in their
  // titles.
  for (const [index, stops] of chunk(all, 12).entries()) {
    test(`tour of ${subject}${index ? ` (${index + 1})` : ''}`, async ({ phone, page, backend, watch }) => {
      test.setTimeout(stops.length * 120_000)
      // Counts requests by listening from here on, so it has to exist before the first page is
      // opened.
      const settled = settling(page)
      const problems: string[] = []

      /** Opens the page in one way, and notes what is wrong with it. */
      async function attempt(way: string, run: () => Promise<unknown>, allowed?: RegExp) {
        // A thrown error becomes a value here, so that the faults and refusals of the same run are
        // still collected and reported along with it.
        const error = await run().catch((thrown: Error) => thrown)
        const { faults, refusals } = await watch.take()
        const wrong = [...faults, ...refusals.filter(one => !allowed?.test(one))]
        if (error instanceof Error) wrong.unshift(error.message.split('\n')[0])
        if (!wrong.length) return
        const path = test.info().outputPath(`${problems.length}.png`)
        await page.screenshot({ path })
        // Only four complaints are kept. The thrown error was put in front, so it is always among
        // them.
        problems.push(
          [way, ...wrong.slice(0, 4), `see ${path.replace(/.*(?=test-results)/, '')}`].join('\n      · '),
        )
      }

      async function expectSight(...wanted: Sight[]) {
        let seen: string | undefined
        const look = async () => {
          await settled()
          expect(wanted).toContain((seen = await page.evaluate(sight)))
        }
        await settled() // a first request makes the demo data, which takes a busy machine seconds
        // A page may be loading or blank for a moment, so it is looked at again until it shows
        // what is wanted or the time is up. The last sight goes into a message of one line, since
        // `attempt` keeps only the first.
        await expect(look)
          .toPass({ timeout: process.env.QUICK ? 3000 : 30_000, intervals: [100] })
          .catch(() => Promise.reject(new Error(`It shows as ${seen}.`)))
      }

      /** A sign-in costs as much as a page, so a visitor stays for as long as the session does. */
      let present: number | undefined
      // Nobody means signed out. For the visitor who is already present, a relaunch at the quiet
      // page replaces the sign-in.
      async function become(who?: Somebody) {
        if (!who) await phone.signOut()
        else if (who.memberId === present) await phone.relaunch(quietPage)
        else await phone.signIn(who, quietPage)
        present = who?.memberId
      }

      /** Taps change the data, so they come when all pages have been seen. */
      const toExplore = new Map<Stop, () => Promise<unknown>>()

      async function visit(stop: Stop) {
        const { address, keys, blank } = stop
        // What a page may show when it is opened badly. One that keeps loading is a problem, and
        // so is a blank one unless it is meant to be blank.
        const mayShow: Sight[] = ['content', 'failed', 'missing', ...(blank ? (['blank'] as const) : [])]
        const who = await visitorOf(stop, backend)
        const find = async <Value extends object>(given?: Found<Value>) =>
          typeof given === 'function' ? given(backend.as(who), backend) : given
        const look = async () => {
          await settled()
          problems.push(...(await watch.take()).faults.map(fault => `${address} in its picture\n· ${fault}`))
        }
        // Filled in by the first attempt below and read by each later `open`, so the example is
        // looked up only once.
        let query: object | undefined
        let stored: Record<string, unknown> = {}
        const open = async () => {
          await phone.store(stored)
          await (stop.via ? stop.via(phone, backend) : phone.relaunch(link(withQuery(address, query))))
        }

        const lacksExample = keys.length && !(stop.query || stop.stored || stop.via)
        await attempt(
          lacksExample ? `${address}, which has no example in e2e/<subject>/tour.ts` : address,
          async () => {
            // Looked up within the attempt, so a failing lookup is noted as a problem of this
            // page.
            query = await find(stop.query)
            stored = (await find(stop.stored)) ?? {}
            await become(stop.withoutSession ? undefined : who)
            await open()
            await expectSight(blank ? 'blank' : 'content')
            if (!stop.leaves) await phone.expectPage(address as never)
          },
          stop.allow,
        )

        // Forces a full sign-in for the next visitor, whatever the page it led to has done to the
        // session.
        if (stop.leaves) present = undefined

        if (album && !stop.leaves) {
          await takePictures(page, stop, 'data', look)
          await noteFindings(page, address)
          toExplore.set(stop, async () => {
            if (page.url().includes('/login/')) present = undefined // a tap has signed out
            await become(stop.withoutSession ? undefined : who)
            if ((await page.evaluate(overlay)).popups) await phone.reload() // a call outlives its page
            await open()
          })
        }
        if (process.env.OPENED) return
        if (album && !stop.leaves) await takeRest(page, stop, look)

        if (album && !stop.leaves && !stop.via) {
          // Set only after the good opening, whose lookups and pictures need real answers. It must
          // be lifted again before the next page.
          await page.route('**/*ApiPrefix/**', route => route.fulfill({ status: 503, json: {} }))
          await attempt(
            `${address} with a failing server`,
            () => open().then(() => expectSight(...mayShow)),
            anyRefusal,
          )
          await takePictures(page, stop, 'failing', look)
          await page.unrouteAll({ behavior: 'ignoreErrors' })
          await look() // notes late faults here, or the next page would be blamed for them
        }

        if (!keys.length && !stop.stored && !stop.via) return
        // Covers the subject's keys and those of the example: `id` and a query of `{ type: 'me' }`
        // give nonsense for both `id` and `type`.
        const absurd = Object.fromEntries([...keys, ...Object.keys(query ?? {})].map(key => [key, nonsense]))
        for (const [way, given] of Object.entries({
          'a nonsensical query': absurd,
          'nothing handed over': {},
        })) {
          // What the example stored is overwritten under the same keys, or the page could still
          // live on it and the bad query would prove nothing.
          const openBadly = async () => {
            await phone.relaunch(quietPage)
            await phone.store(Object.fromEntries(Object.keys(stored).map(key => [key, ''])))
            await phone.relaunch(link(withQuery(address, given)))
            await expectSight(...mayShow)
          }
          await attempt(`${address} with ${way}`, openBadly, anyRefusal)
        }
      }

      // Catches what is thrown outside an attempt, such as a missing visitor or a failed picture,
      // so that the next page still gets its turn.
      for (const stop of stops) await visit(stop).catch(error => problems.push(`${stop.address}\n· ${error}`))
      if (process.env.OPENED) {
        const explore = exploring(phone)
        // Filled only when there is an album, so without one nothing is tapped.
        for (const [stop, open] of toExplore)
          await explore(stop, {
            open,
            settled,
            attempt: (way, run) => attempt(way, run, anyRefusal),
          }).catch(error => problems.push(`${stop.address}\n· ${error}`))
      }
      // The details go into the report as annotations, since the error gives only their number.
      for (const problem of problems) test.info().annotations.push({ type: 'page', description: problem })
      if (problems.length) throw new Error(`${problems.length} of its openings went wrong.`)
    })
  }
}
