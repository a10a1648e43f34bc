import { it } from 'vitest'
import { endApp, mountPage } from '@/testing/page'
import { cast } from '@server/core/cast'
import { loseAnswer, signInAs } from '@server/testing'
import add from './add.vue'

it.each([
  ['', false],
  [', also after a restart', true],
])('takes a lead again whose first report got no answer%s', async (_, restarts) => {
  await signInAs(cast.salesperson)
  loseAnswer(/manualImport/)
  let page = await mountPage(add)
  await page.get('[placeholder*=姓名]').setValue('高志远')
  await page.get('[placeholder=请输入联系方式]').setValue('13911110001')
  page.getComponent({ name: 'WheelSheet' }).vm.$emit('confirm', [{ code: '330000', name: '浙江省' }])
  await page.tap('确认提交')
  await page.shows('线索提报失败')
  if (restarts) {
    await endApp()
    page = await mountPage(add)
  }
  await page.tap('确认提交')
  await page.shows('线索提报成功')
})
