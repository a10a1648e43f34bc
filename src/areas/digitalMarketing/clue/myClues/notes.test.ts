import { expect, test, vi } from 'vitest'
import type { Component } from 'vue'
import Revisit from '@/areas/digitalMarketing/clue/visit/addVisit.vue'
import { endApp, mountPage } from '@/testing/page'
import { cast } from '@server/core/cast'
import { stateOf } from '@server/digitalMarketing/lead'
import { leads } from '@server/digitalMarketing/records'
import { signInAs } from '@server/testing'
import FollowUp from './addFollowUp/index.vue'
import Notes from './components/addNotes.vue'

test.each<[string, Component, answers: string[]]>([
  ['a follow-up', FollowUp, []],
  ['a note', Notes, []],
  ['a revisit', Revisit, ['已接通', '满意']],
])(
  'what was typed into %s during a call is there again after the phone has ended the app',
  async (_, view, answers) => {
    const { id: ownerId } = await signInAs(cast.salesperson)
    const { id } = leads.all(one => one.ownerId === ownerId && stateOf(one) === 'followed')[0]
    const open = () => mountPage(view, { id: String(id), visitType: '1' })
    const textIn = (page: Awaited<ReturnType<typeof open>>) =>
      vi.waitUntil(() => page.findAll<HTMLTextAreaElement>('textarea').at(-1))
    const page = await open()
    for (const answer of answers) await page.tap(answer)
    await (await textIn(page))!.setValue('客户下周到店')
    await endApp()
    expect((await textIn(await open()))!.element.value).toBe('客户下周到店')
  },
)
