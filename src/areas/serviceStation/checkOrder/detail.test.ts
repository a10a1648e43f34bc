import { expect, test } from 'vitest'
import ItemVerdict from '@/areas/serviceStation/components/ItemVerdict.vue'
import { endApp, mountPage } from '@/testing/page'
import { cast } from '@server/core/cast'
import { demoCheckCode } from '@server/serviceStation/checkOrder/cast'
import { signInAs } from '@server/testing'
import detail from './detail.vue'

test('whoever judged items when the phone ended the app goes on judging at once', async () => {
  await signInAs(cast.engineer)
  const open = () => mountPage(detail, { taskCode: demoCheckCode('antirust'), ifEdit: '0' })
  const page = await open()
  const buttons = (shown: typeof page) => shown.findAll('button').map(one => one.text())
  await expect.poll(() => buttons(page)).toContain('开始检查')
  await page.tap('开始检查')
  await expect.poll(() => buttons(page)).toContain('提交')
  page.findComponent(ItemVerdict).props('item').qualified = 1
  await endApp()
  const again = await open()
  await expect.poll(() => buttons(again)).toContain('提交')
})
