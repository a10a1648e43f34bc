import { expect, test } from 'vitest'
import type { Component } from 'vue'
import { allPages } from '@/areas'
import { useUserStore } from '@/store/modules/user'
import { mountPage } from '@/testing/page'
import { cast, type Actor } from '@server/core/cast'
import { person, signInAs, todosOf } from '@server/testing'

test.each<[kind: string, Actor]>([
  ['工单派工', cast.stationManager],
  ['服务工单', cast.engineer],
  ['预约单', cast.stationManager],
  ['评价激励', cast.engineer],
  ['配件意向单', cast.stationManager],
  ['配件订单', cast.stationManager],
  ['检查单', cast.headquarters],
  ['工单确认', cast.headquarters],
])('%s: a to-do that leads to a list shows there what it is about, and nothing else', async (kind, actor) => {
  const waiting = (await todosOf(person(actor))).filter(one => one.bizTypeDesc === kind)
  const links = waiting.map(({ appUrl = '' }) => new URL(appUrl, 'http://app'))
  const { pathname, searchParams } = links.findLast(link => /index$/i.test(link.pathname))!
  await signInAs(actor)
  await useUserStore().getMenusList()
  const { default: view } = (await allPages[pathname]!.view()) as { default: Component }
  const page = await mountPage(view, Object.fromEntries(searchParams))
  const cards = () => page.texts('article')
  await expect.poll(cards).toEqual([expect.stringContaining([...searchParams.values()].at(-1)!)])
})
