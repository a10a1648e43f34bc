/*
 * Tests the map's region choice against the test server, first through `useRegion` alone and then
 * on the whole page. Who signs in decides which levels are locked and what is outlined at first.
 * The later tests change the region, and look at the outlines and at the requests this causes.
 */
import { expect, test } from 'vitest'
import { defineComponent } from 'vue'
import { mountPage } from '@/testing/page'
import { cast, type Actor } from '@server/core/cast'
import { salesCast } from '@server/marketing/cast'
import { allAnswered, breakDown, intercept, signInAs } from '@server/testing'
import index from './index.vue'
import { useRegion } from './useRegion'

/**
 * Signs in first, as the region depends on the user. `useRegion` then runs in the setup of a
 * component that renders nothing, and is handed out once its start is ready.
 */
async function regionOf(who: Actor) {
  await signInAs(who)
  let region!: ReturnType<typeof useRegion>
  await mountPage(defineComponent(() => ((region = useRegion()), () => null)))
  await expect.poll(() => region.start.status).toBe('ready')
  return region
}

// The locks are those of the first two levels. Codes grow with depth: "32" is a province, "3201" a
// city in it.
test.each([
  ['an administrator', salesCast.administrator, [false, false], []],
  ["a branch's head", cast.branchHead, [true, false], ['32', '33']],
  ['a representative', cast.jiangsuSalesperson, [true, true], ['3201', '3203', '3205']],
])('%s begins with his own part', async (_, who, locks, outlines) => {
  const { isLocked, outlined } = await regionOf(who)
  expect([isLocked(0), isLocked(1)]).toEqual(locks)
  await expect.poll(() => outlined.value).toEqual(outlines)
})

test("all cities are outlined once they are chosen, and don't outlive their province", async () => {
  const { choose, choices, outlined } = await regionOf(cast.branchHead)
  choose(1, { code: '33', name: '浙江省' })
  await expect.poll(() => choices.value[2].length).toBeGreaterThan(1)
  expect(outlined.value).toEqual(['33'])
  // The first choice stands for all cities. Until it is made, only the province is outlined.
  choose(2, choices.value[2][0])
  expect(outlined.value).toContain('3301')

  // From here on the cities of the next province can't load. Only the entry for all of them is
  // left, and the outline falls back to the province itself.
  breakDown()
  choose(1, { code: '32', name: '江苏省' })
  await expect.poll(() => choices.value[2].map(one => one.name)).toEqual(['所有市区'])
  expect(outlined.value).toEqual(['32'])
})

test('the figures of another region load once', async () => {
  await signInAs(cast.provinceManager)
  // Recording starts after the sign-in, so its requests don't count.
  const asked: string[] = []
  intercept(url => void asked.push(url))
  const count = (name: string) => asked.filter(url => url.includes(name)).length
  const page = await mountPage(index)
  await page.shows('车队')
  await page.get('[aria-label=客户]').trigger('click')
  await page.shows('客户总数')
  // Lets the first region's requests finish, so that none of them is counted for the next one.
  await allAnswered()
  await page.tap('所有市区')
  await page.shows('杭州市')
  const before = count('getBoundaries')
  await page.choice('杭州市').trigger('click')
  await expect.poll(() => count('getBoundaries')).toBe(before + 1)
  await allAnswered()
  // One request for the first region and one for 杭州市. Waiting for all answers beforehand lets a
  // surplus request show up.
  expect(count('customerSummary')).toBe(2)
})
