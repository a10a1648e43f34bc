import type { Page } from '@playwright/test'
import { countBy, partition, uniqBy } from 'es-toolkit'
import type { Phone } from '@e2e/support'
import { aim, controls, hadEffect, overlay, tappable, type Control } from './controls'
import { note, noteFindings, takeOpened } from './pictures'
import type { Stop } from './stops'

/** The most that is tried on each page. */
const most = { taps: 50, tabs: 10, popups: 8 }
/** More controls of one shape than this count as a list, of which only some are tapped. */
const fewControls = 4

/** The kinds of popup that already have a picture. */
const pictured = new Set<string>()

export interface Guide {
  /** Opens the page anew. */
  open: () => Promise<unknown>
  settled: () => Promise<void>
  /** Runs a step, and notes what goes wrong. */
  attempt: (way: string, run: () => Promise<unknown>) => Promise<void>
}

/** Counts what a tap may do outside the document. */
function signsOfLife(page: Page) {
  const signs = { count: 0 }
  for (const event of ['request', 'filechooser', 'download', 'popup'])
    page.on(event as 'request', () => signs.count++)
  page.on('popup', other => other.close())
  return signs
}

/** Returns a function that taps through a page and its tabs, and takes a picture of all that opens. */
export function exploring(phone: Phone) {
  const { page } = phone
  const signs = signsOfLife(page)

  return async (stop: Stop, { open, settled, attempt }: Guide) => {
    const left = { ...most }
    const known = new Set<string>()
    /** The tabs that were tapped to get to what shows. Undefined after a tap that may have changed the page. */
    let standing: Control[] | undefined

    async function tap({ key }: Control) {
      const control = (await page.evaluate(controls, tappable)).find(one => one.key === key)
      const point = control && (await page.evaluate(aim, [tappable, control.index] as const))
      if (!point) return false
      await page.mouse.click(point.x, point.y)
      await settled()
      return true
    }

    async function goTo(tabs: Control[]) {
      if (standing === tabs) return
      await open()
      await settled()
      for (const tab of tabs) await tap(tab)
      standing = tabs
    }

    /** Taps a control. Returns the effect, unless the tap has opened a popup, a panel or a tab. */
    async function tryOut(control: Control, tabs: Control[], caption: string) {
      const [before, address, count] = [await page.evaluate(overlay), page.url(), signs.count]
      if (!(await tap(control))) return
      left.taps--
      standing = undefined
      if (page.url() !== address) return page.url().split('?')[0]

      const { popups, panels, kind = `${stop.address} ${control.shape}` } = await page.evaluate(overlay)
      const show = async (what: string) => {
        await takeOpened(page, stop, caption, what)
        await noteFindings(
          page,
          `${stop.address} ${caption}`,
          popups ? '.van-popup, .van-overlay, [role=dialog]' : '#app',
        )
      }
      if (popups > before.popups || panels > before.panels) {
        if (!pictured.has(kind) && left.popups-- > 0) {
          pictured.add(kind)
          await show(kind)
        }
        if (!popups) return
        await phone.pressBack()
        await settled()
        if (!(await page.evaluate(overlay)).popups && page.url() === address) standing = tabs
      } else if (control.role === 'tab') {
        left.tabs--
        await show(`${stop.address} ${caption}`)
        await explore((standing = [...tabs, control]))
      } else if (signs.count > count || (await page.evaluate(hadEffect))) {
        return 'a change'
      } else {
        standing = tabs
        if (control.role === 'button') note('dead', { address: stop.address, caption })
        return 'nothing'
      }
    }

    async function explore(tabs: Control[]) {
      const all = uniqBy(await page.evaluate(controls, tappable), ({ key }) => key)
      for (const { key } of all.filter(one => one.isChosen)) known.add(key)
      const fresh = all.filter(({ key }) => !known.has(key))
      for (const { key } of fresh) known.add(key)
      const alike = countBy(fresh, ({ shape }) => shape)
      const outcomes = new Set<string>()
      /** The lists in which two controls had the same effect. Their other controls are skipped. */
      const exhausted = new Set<string>()

      for (const control of partition(fresh, ({ role }) => role !== 'tab').flat()) {
        const { role, shape } = control
        if ((role === 'tab' ? left.tabs : left.taps) <= 0 || exhausted.has(shape)) continue
        const caption = [...tabs, control].map(({ name }) => `› ${name}`).join(' ')
        await attempt(`${stop.address} ${caption}`, async () => {
          await goTo(tabs)
          const outcome = await tryOut(control, tabs, caption)
          if (!outcome || alike[shape] <= fewControls) return
          if (outcomes.has(shape + outcome)) exhausted.add(shape)
          outcomes.add(shape + outcome)
        })
      }
    }

    const start: Control[] = []
    await goTo(start)
    await explore(start)
  }
}
