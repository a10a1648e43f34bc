import { expect, test } from 'vitest'
import { getStationAssessmentIndicators } from '@/api/toolManagement/assessment'
import MyScores from '@/areas/serviceStation/toolManagement/myTool/assessment/index.vue'
import { lookElsewhere, mountPage } from '@/testing/page'
import { cast, orgs } from '@server/core/cast'
import { subTasks } from '@server/serviceStation/toolManagement/records'
import { intercept, signInAs } from '@server/testing'
import Ranking from './index.vue'
import Station from './station.vue'

const { id: stationId, name: stationName } = orgs.dealer

test('a station that has no scores yet shows its tools', async () => {
  await signInAs(cast.headquarters)
  intercept(url => (url.includes('indicators/stations') ? Response.json({ code: 0, data: [] }) : undefined))
  const page = await mountPage(Station, { stationId: String(stationId), stationName })
  await page.shows('工具总数')
  expect(page.text()).toContain('综合评分0')
})

test('from the ranking, a station opens with its own scores, though the server answers with those of all', async () => {
  await signInAs(cast.headquarters)
  const all = await getStationAssessmentIndicators({ year: 2026 })
  const last = all.at(-1)!
  expect(last.totalScore).not.toBe(all[0].totalScore)
  intercept(url => (url.includes('indicators/stations') ? Response.json({ code: 0, data: all }) : undefined))
  const page = await mountPage(Station, { data: JSON.stringify({ ...last, year: 2026 }) })
  await page.shows(`综合评分${last.totalScore}`)
})

test.each([
  ['the ranking', Ranking, cast.headquarters],
  ["a station's page", Station, cast.headquarters],
  ["the engineers' own", MyScores, cast.engineer],
])('%s has the present scores when it is looked at again', async (_, view, who) => {
  await signInAs(who)
  const scores = async () => {
    const [{ totalScore, accountConsistencyRate }] = await getStationAssessmentIndicators({ stationId })
    return [totalScore, `${accountConsistencyRate}%`].map(String)
  }
  const before = await scores()
  const page = await mountPage(view, { stationId: String(stationId), stationName })
  for (const score of before) await page.shows(score)
  await lookElsewhere(() => {
    for (const { id, lines } of subTasks.all(one => one.stationId === stationId))
      subTasks.update(id, { lines: lines.map(line => ({ ...line, physicalStatus: '异常' })) })
  })
  const now = await scores()
  expect(now).not.toEqual(before)
  for (const score of now) await page.shows(score)
})
