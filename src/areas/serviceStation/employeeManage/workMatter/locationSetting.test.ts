import { expect, test } from 'vitest'
import { mountPage } from '@/testing/page'
import LocationSetting from './locationSetting.vue'

test('each switch is called what it is, also for those who hear the page', async () => {
  const page = await mountPage(LocationSetting)
  const names = page.findAll('[role="button"]').map(row => row.attributes('aria-label')?.trim())
  expect(names).toEqual(['1.手机系统服务开关', '2.应用定位权限设置'])
})
