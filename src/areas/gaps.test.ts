import { expect, test } from 'vitest'
import type { Component } from 'vue'
import type { Address } from '@/runtime/pages'
import { allPages } from '@/areas'
import { mountPage } from '@/testing/page'
import { cast, type Actor } from '@server/core/cast'
import { leaveNull, signInAs } from '@server/testing'

const station = '/serviceStation'
const tools = `${station}/toolManagement` as const

test.each<[unknown: string[], shown: string | RegExp, Address, Actor]>([
  [['unit'], /剩余数量\/金额：\d+\/¥/, `${station}/borrowOrder/myBorrow`, cast.serviceAdvisor],
  [['itemName'], '补卡', `${station}/employeeManage/attendance/applyRecord`, cast.serviceAdvisor],
  [['outInFlag'], '供应商', `${station}/partStation/index`, cast.stationManager],
  [['praiseTimes', 'picUrls', 'allCount'], '全部 0', `${station}/serviceStand/evaluateList`, cast.engineer],
  [['currentKeeper'], ' · —', `${tools}/common/toolQuery/index`, cast.headquarters],
  [['city'], '省市：浙江省入网时间', '/marketing/crm/visit/lostOrders/index', cast.salesperson],
  [['phone'], '管理员：林晓航（）', '/office/myWallet/index', cast.serviceAdvisor],
  [['renewTimelyRate'], '到期换新 -', `${tools}/toolManagement/assessment/index`, cast.headquarters],
])(
  'without %j, which a server may not know, a page tells the rest',
  async (unknown, shown, address, actor) => {
    await signInAs(actor)
    leaveNull(...unknown)
    const { default: view } = (await allPages[address]!.view()) as { default: Component }
    const page = await mountPage(view, { stationId: '11', beidouMonth: '2026-01' })
    await page.shows(shown)
    expect(page.html()).not.toMatch(/undefined|null|NaN/)
  },
)
