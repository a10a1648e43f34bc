import { expect, test, vi } from 'vitest'
import { addWorkMatter, getWorkMatterList, initCalendar } from '@/api/serviceStation/employeeManage'
import { mountPage } from '@/testing/page'
import { cast } from '@server/core/cast'
import { signInAs } from '@server/testing'
import WithClocks from './addWorkMatter.vue'
import WithoutClocks from './addWokMatterNoClock.vue'

test.each([
  ['MEETING', WithClocks],
  ['INTERNAL_AFFAIRS', WithoutClocks],
])(
  'a matter (%s) that stayed open until its day has closed says so once it is refused',
  async (typeName, view) => {
    const date = '2026-12-31'
    vi.setSystemTime(`${date} 18:00`)
    await signInAs(cast.serviceAdvisor)
    const { id: calendarId } = await initCalendar({ createDate: '' })
    const [planStartTime, planEndTime] = [`${date} 09:00:00`, `${date} 10:00:00`]
    await addWorkMatter({
      calendarId,
      typeName,
      subTypeName: '1',
      extCode1: '年会',
      planStartTime,
      planEndTime,
    })
    const matter = (await getWorkMatterList({ calendarId: calendarId! })).find(
      one => one.typeName === typeName,
    )!
    const page = await mountPage(view, { id: String(matter.id), calendarId: String(calendarId), date })
    await page.shows('保存')
    page.findAllComponents({ name: 'SingleSelect' }).at(-1)!.vm.$emit('submit', { dicCode: '1' })
    await page.findAll('textarea').at(-1)!.setValue('整理'.repeat(50))
    vi.setSystemTime('2027-01-01 08:00')
    await page.tap('保存')
    await page.shows('该日期的工作事项已不能修改')
    await expect.poll(() => page.get('.action-bar').text()).toBe('已提交或已结束，不能再修改')
    expect(page.texts('button')).not.toContain('打卡')
  },
)
