import { mount } from '@vue/test-utils'
import { expect, it } from 'vitest'
import { h } from 'vue'
import { WholeText } from './WholeText'

it.each([
  ['宣城服务区(2026-12-16 10:00)', ['(2026-12-16 10:00)', '(2026-12-16']],
  ['2026-11-21 ~ 2026-12-21', ['2026-11-21', '2026-12-21']],
  ['KT8 换电牵引车 282kWh_LKVTR6E40T1007100', ['LKVTR6E40T1007100']],
  ['LKVTR6E40T1616060、LKVTR6E40T1616061', ['LKVTR6E40T1616060、', 'LKVTR6E40T1616061']],
  ['物流园路12号3号库', ['12号', '3号']],
  ['月销 1,200.5万元，共3次。', ['1,200.5万', '3次。']],
  ['商业/办公2000㎡-1000㎡；', ['2000㎡', '1000㎡；']],
  ['年营业额＜100亿元', ['＜100亿']],
  ['杭州海川建材有限公司', ['有限公司']],
  ['KT8 换电牵引车', []],
  [0, []],
])('keeps in %j whole: %j', (text, whole) => {
  const drawn = mount(() => h('p', WholeText({ text })))
  expect(drawn.text()).toBe(String(text))
  expect(drawn.findAll('.whole').map(one => one.text())).toEqual(whole)
})
