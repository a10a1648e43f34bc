/*
 * Takes one truck body application through its whole course: the advisor applies, clerk and
 * headquarters pass it, photos are handed in, one is rejected and replaced, and both pass it
 * again. The helpers act through whoever is signed in at the moment, so each change of role has to
 * go through openAs first.
 */
import { applyList, truckPhotos } from '@/api/marketing/van'
import { cast, expect, spare, test } from '@e2e/support'

test('a truck body goes from its application to being collected', async ({ phone, page, backend }) => {
  spare('lost', 'whoever decides again reads that the application has moved on')
  test.slow()
  const { serviceAdvisor: lin, factoryClerk: gao, headquarters: liu } = cast
  const slot = (name: string) => page.getByRole('group', { name, exact: true })
  const judge = (name: string, verdict: string) =>
    slot(name).getByRole('radio', { name: verdict, exact: true }).click()
  async function upload(name: string) {
    await phone.addFromAlbum(phone.button('添加照片', slot(name)))
    await expect(phone.button('照片 1', slot(name))).toBeVisible()
  }
  async function act(button: string, outcome = '操作成功') {
    await phone.tap(button)
    await phone.expectToast(outcome)
  }

  await phone.signIn(lin, '/marketing/van/topManager/index')
  await phone.tap('上装申请')
  // Sent while the form is still empty, to see the first required field refused.
  await act('提交申请', '请输入车辆VIN码')
  await phone.fill({
    车辆VIN码: 'LKVTR6E40T1000210',
    整车铭牌月份: '2026-09',
    货箱生产地点: '岚川',
    货箱厂名称: '宏达',
    货箱联系方式: '13900139200',
  })
  await phone.pick('上装类型', '厢式')
  await phone.pick('上装高度', '2.8米')
  await act('提交申请', '申请成功')
  await expect(phone.card('LKVTR6E40T1000210')).toContainText('申请确认')

  // Relies on the new application standing first in the list; its id opens the same page for each
  // role.
  const [{ id }] = (await backend.as(lin)(applyList, { pageNum: 1, pageSize: 1 })).list
  const openAs = (who: typeof lin) => phone.signIn(who, '/marketing/van/topManager/apply', { id })
  // The clerk passes first, then headquarters. The review runs once the clerk has the page open,
  // and does nothing by default. Waiting for the button to go makes sure his pass is through
  // before the next sign-in.
  async function passTwice(review = async () => {}) {
    await openAs(gao)
    await review()
    await act('通过')
    await expect(phone.button('通过')).toBeHidden()
    await openAs(liu)
    await act('通过')
  }
  await passTwice()

  const [first, ...others] = Object.values(truckPhotos)
  await openAs(lin)
  for (const name of [first, ...others]) await upload(name)
  await act('提交照片')

  await openAs(gao)
  // The first photo is left unjudged on purpose: passing is refused with one message while a
  // verdict is missing, and with another once a verdict is negative.
  for (const name of others) await judge(name, '通过')
  await act('通过', '全部照片必须审核！')
  await judge(first, '不通过')
  await act('通过', '全部照片必须审核通过，才能点击通过！')
  await phone.tap('驳回照片')
  await phone.answer('确定驳回照片？')
  await phone.expectToast('操作成功')

  await openAs(lin)
  await expect(slot(first)).toContainText('不通过')
  // The rejected photo goes first, or the wait in upload for 照片 1 would be met by the old one.
  await phone.button(/删除/, slot(first)).click()
  await upload(first)
  await act('提交照片')
  // Only the replaced photo is judged again; the other verdicts still stand from the first round.
  await passTwice(() => judge(first, '通过'))
  await expect(phone.text('待领取')).toBeVisible()
  await phone.tap('历史记录')
  // Eight steps went through above: the application, two passes, the photos, their rejection, the
  // new photos and two more passes.
  await expect(phone.card(/上装/)).toHaveCount(8)
})
