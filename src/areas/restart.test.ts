import { flushPromises } from '@vue/test-utils'
import { expect, test } from 'vitest'
import type { Component } from 'vue'
import { allPages } from '@/areas'
import { endApp, mountPage } from '@/testing/page'
import { cast, type Actor } from '@server/core/cast'
import { signInAs } from '@server/testing'

test.each<[address: string, Actor, query?: Record<string, string>]>([
  ['/marketing/crm/managerVisit/add', cast.branchHead, { visitTime: '2026-03-10' }],
  ['/marketing/crm/rentHouse/createHouseInfo', cast.salesperson],
  ['/office/trip/plan/create', cast.salesperson],
  ['/pages/task/addTask', cast.serviceAdvisor],
  ['/serviceStation/accidentCarManage/add', cast.engineer],
  ['/serviceStation/employeeManage/workMatter/icsFilling', cast.engineer, { id: '1' }],
  ['/serviceStation/myFeedback/detail', cast.serviceAdvisor, { id: '' }],
])(
  'what was written at %s is there again after the phone has ended the app',
  async (address, actor, query) => {
    await signInAs(actor)
    const view = ((await allPages[address]!.view()) as { default: Component }).default
    async function openText() {
      const page = await mountPage(view, query)
      await flushPromises()
      return page.findAll('textarea').at(-1)!
    }
    await (await openText()).setValue('急用')
    await endApp()
    expect((await openText()).element.value).toBe('急用')
  },
)
