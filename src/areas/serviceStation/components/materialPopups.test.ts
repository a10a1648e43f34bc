import { flushPromises } from '@vue/test-utils'
import { beforeEach, describe, expect, test } from 'vitest'
import { h, ref, type Component } from 'vue'
import { getAllMaterial, type Material } from '@/api/serviceStation/material'
import { shownToast } from '@/runtime/feedback'
import { mountPage } from '@/testing/page'
import { cast } from '@server/core/cast'
import { availableFrom, borrowOrders } from '@server/serviceStation/borrowOrder'
import { demoBorrowId } from '@server/serviceStation/borrowOrder/cast'
import { materials } from '@server/serviceStation/catalogue'
import { intercept, signInAs } from '@server/testing'
import ColorMaterialPopup from '@/spare/colorMaterialPopup.vue'
import MaterialAddPopup from './MaterialAddPopup.vue'

beforeEach(() => signInAs(cast.serviceAdvisor))

const adding = { popup: MaterialAddPopup, operation: 'openMaterialSelector', event: 'onAdd' }
const finding = { popup: ColorMaterialPopup, operation: 'open', event: 'onSubmit' }

async function openPopup({ popup, operation, event }: typeof adding | typeof finding, props = {}) {
  const delivered: (Material & { quantity?: unknown })[] = []
  const shown = ref<Record<string, () => void>>({})
  const deliver = (part: Material) => void delivered.push(part)
  const page = await mountPage({
    render: () => h(popup as Component, { ...props, ref: shown, [event]: deliver }),
  })
  shown.value[operation]()
  await flushPromises()
  const tap = async (text: string, selector = 'button') => {
    await page
      .findAll(selector)
      .findLast(one => one.text().startsWith(text))!
      .trigger('click')
    await flushPromises()
  }
  return { page, delivered, tap, toast: () => shownToast.value?.message }
}

describe('parts added to an order', () => {
  const checked = { checkInventory: true, showStorehouseInventory: true, maxQuantity: 5 }

  // 柴油滤清器 A型 has 3 in the store, 前制动片 A型 has 6.
  test.each([
    { typed: '0', adds: 0 },
    { typed: '2.5', adds: 2, toast: '数量只能输入整数' },
    { typed: '-1', adds: 0, toast: '数量不能小于0' },
    { typed: 'x', adds: 1, toast: '请输入有效的数字' },
    { typed: '', toast: '数量不能小于0' },
    { typed: '4', toast: '销售数量不能大于库存数量', props: checked },
    { typed: '6', part: '前制动片', toast: '数量不能超过5', props: checked },
    { typed: '4', adds: 4, props: { checkInventory: true } },
  ])(
    'take the quantity $typed as $adds $toast',
    async ({ typed, adds, toast, props, part = '柴油滤清器' }) => {
      const popup = await openPopup(adding, { pageType: 'terminalSales', ...props })
      await popup.tap(`${part} A型`, 'h2')
      const field = popup.page.findAll('input').at(-1)!
      await field.setValue(typed)
      await field.trigger('blur')
      await popup.tap('确定')
      expect(popup.toast()).toBe(toast)
      expect(popup.delivered.map(({ quantity }) => quantity)).toEqual(adds === undefined ? [] : [adds])
    },
  )

  test('of a sale of borrowed parts are those that its borrow orders can still give', async () => {
    const borrowId = demoBorrowId('overdue', cast.stationManager)
    const borrowing = { pageType: 'terminalSales', borrowFlag: true, borrowOrderIds: [borrowId] }
    const { page } = await openPopup(adding, borrowing)
    const held = materials.all(part => availableFrom([borrowOrders.get(borrowId)!], part.id) > 0)
    expect(page.texts('article h2')).toEqual(held.map(part => part.materialName))
  })

  test('never take the quantity that was typed for another', async () => {
    const { page, tap, delivered } = await openPopup(adding, { pageType: 'terminalSales' })
    await tap('柴油滤清器 A型', 'h2')
    await page.findAll('input').at(-1)!.setValue('4')
    await tap('前制动片 A型', 'h2')
    await tap('确定')
    expect(delivered).toMatchObject([{ materialNo: 'KV100214', quantity: 1 }])
  })

  test('one of each when ticked, also before a search, and the next opening starts anew', async () => {
    const { page, delivered, tap, toast } = await openPopup(adding, { pageType: 'borrowOrder' })
    await tap('确定（0）')
    expect(toast()).toBe('请至少选择一个配件')
    const boxes = page.findAll('article [role=checkbox]')
    await boxes[1].trigger('click')
    await boxes[2].trigger('click')
    await page.get('input').setValue('后视镜')
    await page.get('input').trigger('keypress', { keyCode: 13 })
    await flushPromises()
    expect(page.text()).not.toContain('KV100207')
    await tap('确定（2）')
    expect(delivered).toMatchObject([
      { materialNo: 'KV100207', quantity: 1, sellQuantity: 1, supplierInventory: 3 },
      { materialNo: 'KV100214', quantity: 1 },
    ])
    expect(page.text()).toContain('确定（0）')
  })

  test('include the ticked ones once another is tapped, and that one in its quantity', async () => {
    const { page, delivered, tap } = await openPopup(adding, { pageType: 'borrowOrder' })
    for (const box of page.findAll('article [role=checkbox]').slice(0, 3)) await box.trigger('click')
    const [first, second, third] = page.findAll('article h2')
    await third.trigger('click')
    await page.findAll('input').at(-1)!.setValue('4')
    await tap('确定')
    expect(delivered.map(part => [part.materialName, Number(part.quantity)])).toEqual([
      [first.text(), 1],
      [second.text(), 1],
      [third.text(), 4],
    ])
  })
})

describe('a part found by its number', () => {
  test('is confirmed only when its colours are there', async () => {
    let answerColours = () => {}
    intercept(url => {
      if (url.includes('getColorMaterialList')) return new Promise(resolve => (answerColours = resolve))
    })
    const { page, delivered, tap } = await openPopup(finding)
    await page.get('input').setValue('KV100249')
    await tap('搜索')
    await tap('确定')
    expect(delivered).toEqual([])

    answerColours()
    await flushPromises()
    await tap('确定')
    expect(delivered).toMatchObject([{ materialNo: 'KV100249-1', materialName: '后视镜壳 A型-星光白' }])
  })

  test('is the one that was searched for last, though the wheel turns meanwhile', async () => {
    const { page, delivered, tap } = await openPopup(finding)
    let answerSearch = () => {}
    intercept(url => {
      if (url.includes(getAllMaterial.path)) return new Promise(resolve => (answerSearch = resolve))
    })
    await page.get('input').setValue('KV100249')
    await tap('搜索')
    const [, second] = page.findAll('.van-picker-column__item')
    await second?.trigger('click')
    await flushPromises()
    answerSearch()
    await flushPromises()
    await tap('确定')
    expect(delivered).toMatchObject([{ materialNo: 'KV100249-1' }])
  })

  test('is delivered as it is when it was borrowed', async () => {
    const { delivered, tap } = await openPopup(finding, { borrowFlag: true })
    await tap('确定')
    expect(delivered).toMatchObject([{ materialNo: 'KV100207' }])
  })
})
