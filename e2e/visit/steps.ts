/*
 * Holds the steps that several visit stories share; each expects the phone to be on the visit page
 * at the right stage, and none of them checks the visit's final state.
 */
import { expect, type Phone } from '@e2e/support'

export async function addPhoto(phone: Phone, within = phone.page.locator('body')) {
  // Takes the last button and then the last picture, as a page may hold several photo fields.
  await phone.addPhoto(phone.button('添加照片', within).last())
  await expect(within.locator('.picture img').last()).toBeVisible()
}

export async function tellTalk(phone: Phone) {
  await phone.pick('活动内容', '商务洽谈')
  await phone.fill({ 请填写交谈内容: '客户计划明年更新十台牵引车' })
  await phone.tick('是否下次拜访', '否')
}

export async function confirmEnd(phone: Phone, isLast: '是' | '否') {
  // Ending needs the located address, so this waits until it is filled in.
  await expect(phone.field('结束详细地址')).not.toHaveValue('')
  await addPhoto(phone, phone.dialog('结束拜访时间'))
  await phone.tap('结束')
  await phone.answer('今日最后一次拜访', isLast)
}

export async function depart(phone: Phone) {
  await phone.tap('出发拜访')
  await phone.answer('请确定是否出发拜访')
}
