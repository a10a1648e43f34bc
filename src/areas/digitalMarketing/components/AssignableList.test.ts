import { flushPromises } from '@vue/test-utils'
import { expect, it, vi } from 'vitest'
import { defineComponent, h, reactive } from 'vue'
import { mountPage } from '@/testing/page'
import { cast } from '@server/core/cast'
import { intercept, signInAs } from '@server/testing'
import AssignableList from './AssignableList.vue'
import FailedLeads from './FailedLeads.vue'

const leadOf = (id: string) => ({ id, name: `客户${id}`, phone: '13900000000' })

it('keeps the leads that were marked when another one comes, but not "全选"', async () => {
  const list = reactive({ rows: [leadOf('1'), leadOf('2')], total: 2, status: 'nomore' })
  const loadAll = async () => ({ list: list.rows })
  const common = { list: list as never, loadAll, card: () => ({}), empty: '', endAfter: 0 }
  const page = await mountPage(defineComponent(() => () => h(AssignableList, common)))
  const tick = async (name: string) => {
    const box = page
      .findAll('[role=checkbox]')
      .find(one => (one.attributes('aria-label') ?? one.text()) === name)
    await box!.trigger('click')
    await flushPromises()
  }
  const comes = async (id: string) => {
    list.rows.unshift(leadOf(id))
    list.total++
    await flushPromises()
  }

  await tick('客户2')
  await comes('3')
  expect(page.text()).toContain('已选 1 条')
  await tick('全选')
  expect(page.text()).toContain('已选 3 条')
  await comes('4')
  expect(page.text()).toContain('已选 0 条')
})

it('begins with nothing marked in each tab', async () => {
  await signInAs(cast.provinceManager)
  const page = await mountPage(defineComponent(() => () => h(FailedLeads, { ofStore: true })))
  const open = async (name: string) => {
    await page.tab(name).trigger('click')
    await expect.poll(() => page.findAll('article').length).toBeGreaterThan(0)
  }
  await expect.poll(() => page.findAll('article').length).toBeGreaterThan(0)
  await page.get('article [role=checkbox]').trigger('click')
  expect(page.text()).toContain('已选 1 条')
  await open('半年前')
  await open('全部')
  expect(page.text()).toContain('已选 0 条')
})

it('says why a failed lead can’t be taken up again', async () => {
  await signInAs(cast.salesperson)
  const page = await mountPage(FailedLeads)
  await vi.waitFor(() => page.tap('激活'))
  const message = '客户已由其他门店跟进'
  intercept(url => (url.includes('reactivate') ? Response.json({ code: 500, message }) : undefined))
  await page.tap('确定')
  await page.shows(message)
})
