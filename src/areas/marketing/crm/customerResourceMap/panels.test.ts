/*
 * Compares the figures on the map's tabs with the lists behind them, for a whole branch, one
 * province and one city. It loads the tabs, taps each figure that can be tapped and loads the
 * panel that opens.
 */
import { expect, test } from 'vitest'
import { cast } from '@server/core/cast'
import { unitOf } from '@server/marketing/salesOrganisation'
import { signInAs } from '@server/testing'
import type { Panel } from './entries'
import { panelsOf } from './panels'
import { mapTabs } from './tabs'

test.each([{}, { provinceCode: '33' }, { provinceCode: '33', cityCode: '3301' }])(
  'each figure that can be tapped is the length of the list that it opens, in %o',
  async place => {
    await signInAs(cast.branchHead)
    const query = { companyId: unitOf(cast.branchHead.memberId)!.id, ...place }
    const opened: Panel[] = []
    // Collects the panels in place of showing them. Each tap must open exactly one, so that
    // figures and lists match by index.
    const panels = panelsOf(
      () => query,
      panel => opened.push(panel),
    )
    const context = { query, regionName: '', center: { longitude: 120.1, latitude: 30.2 }, panels }
    const blocks = await Promise.all(mapTabs.map(({ load }) => load?.(context) ?? []))
    const figures = blocks.flat().flatMap(({ cells = [] }) => cells.filter(cell => cell.tap))
    for (const cell of figures) cell.tap!()
    const lists = await Promise.all(opened.map(panel => panel.load({ pageNum: 1, pageSize: 10 })))
    expect(figures.map(({ label, value }) => [label, value])).toEqual(
      figures.map(({ label }, index) => [label, lists[index].total]),
    )
    // Two from service, one from marketing, five from customers, one from parts and three from
    // finance.
    expect(figures).toHaveLength(12)
    expect(JSON.stringify(lists)).not.toMatch(/undefined|NaN|null/)
  },
)
