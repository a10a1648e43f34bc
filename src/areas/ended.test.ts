import { expect, test } from 'vitest'
import type { Component } from 'vue'
import { clueStatuses } from '@/api/marketing/regionalLeadPool'
import { allPages } from '@/areas'
import type { Address } from '@/runtime/pages'
import { pressBack } from '@/runtime/stack'
import { mountPage, type Page } from '@/testing/page'
import { cast } from '@server/core/cast'
import { regionalLeads } from '@server/marketing/leads/leads'
import { beidouRecords } from '@server/marketing/lostOrders/beidou'
import { allAnswered, signInAs } from '@server/testing'

const root = '/marketing/crm'
const { memberId } = cast.secondSalesperson

interface Form {
  address: Address
  query?: Record<string, string>
  /** Fills in what the form needs besides the text in its `textarea`. */
  fill?: (page: Page) => unknown
  taps: string[]
  /** Gives the form's record to a colleague. */
  pass: () => unknown
}

const forms: Record<string, () => Form | Promise<Form>> = {
  'the customer whom a lead becomes'() {
    const { id, number, name, phone } = regionalLeads.find(
      one => one.memberId === cast.salesperson.memberId && one.status === clueStatuses.followed,
    )!
    async function fill(page: Page) {
      const { form, address } = page.getComponent({ name: 'NewCustomer' }).props('customer')
      Object.assign(form, {
        sourceName: '自主开发',
        sceneTypeName: '港口',
        typeName: 'P类',
        electricityStock: 0,
      })
      Object.assign(address.value, { provinceName: '浙江省', address: '明州路8号' })
      form.params.contactInfos[0].sex = '男'
      await page.tab('备注').trigger('click')
    }
    return {
      address: `${root}/client/createCustom`,
      query: { customerCate: '3', clueNum: number, clueName: name, cluePhone: phone },
      fill,
      taps: ['保存'],
      pass: () => regionalLeads.update(id, { memberId }),
    }
  },
  'the proof for a lost order'() {
    const record = beidouRecords.find(one => one.memberId === cast.salesperson.memberId && !one.status)!
    const { id, beidouId, enterDate, total } = record
    return {
      address: `${root}/visit/lostOrders/association`,
      query: { id: String(id), beidouId, enterDate, quantity: String(total) },
      fill: page => page.tap('关联'),
      taps: ['关联'],
      pass: () => beidouRecords.update(id, { memberId }),
    }
  },
}

test.each(Object.keys(forms))(
  '%s that a colleague has got meanwhile says so, and is left without a question',
  async name => {
    await signInAs(cast.salesperson)
    const { address, query, fill, taps, pass } = await forms[name]()
    const page = await mountPage(((await allPages[address]!.view()) as { default: Component }).default, query)
    await allAnswered()
    await fill?.(page)
    await page.get('textarea').setValue('客户月底要车，请尽快安排')
    pass()
    for (const text of taps) await page.tap(text)
    await page.shows('已提交或已结束，不能再修改')
    expect(pressBack()).toBe(false)
  },
)
