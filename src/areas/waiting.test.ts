import { expect, test } from 'vitest'
import type { Component } from 'vue'
import { allPages } from '@/areas'
import { useUserStore } from '@/store/modules/user'
import { mountPage } from '@/testing/page'
import { cast, type Actor } from '@server/core/cast'
import { person, signInAs, todosOf } from '@server/testing'

/** The page that a to-do leads to, as its user sees it. */
async function openTodo(actor: Actor, { pathname, searchParams }: URL) {
  await signInAs(actor)
  await useUserStore().getMenusList()
  const { default: view } = (await allPages[pathname]!.view()) as { default: Component }
  return mountPage(view, Object.fromEntries(searchParams))
}
const linksOf = async (actor: Actor, kind: string) =>
  (await todosOf(person(actor)))
    .filter(one => one.bizTypeDesc === kind)
    .map(({ appUrl = '' }) => new URL(appUrl, 'http://app'))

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
  const link = (await linksOf(actor, kind)).findLast(({ pathname }) => /index$/i.test(pathname))!
  const page = await openTodo(actor, link)
  const cards = () => page.texts('article')
  await expect.poll(cards).toEqual([expect.stringContaining([...link.searchParams.values()].at(-1)!)])
})

test.each<[kind: string, Actor]>([
  ['销售拜访补卡', cast.provinceManager],
  ['销售拜访待办', cast.provinceManager],
  ['销售拜访计划', cast.provinceManager],
  ['车辆签收单', cast.provinceManager],
  ['保险数据登记', cast.provinceManager],
  ['北斗数据登记', cast.provinceManager],
  ['回司考察申请', cast.provinceManager],
  ['工单延期关闭', cast.supervisor],
])('%s: a page without a button for the decision says where that is taken', async (kind, actor) => {
  const page = await openTodo(actor, (await linksOf(actor, kind))[0])
  await page.shows('请审批人在公司的审批系统中处理')
})
