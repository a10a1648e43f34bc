import { expect, test } from 'vitest'
import { rowTexts } from './rowTexts'

test.each([
  { label: '考核日期:', hint: '请选择考核日期', title: '请选择考核日期' },
  { label: '维修开始时间', placeholder: '请选择', hint: '请选择', title: '维修开始时间' },
  { label: '完成时间', placeholder: '本阶段完成后选择', hint: '本阶段完成后选择', title: '完成时间' },
  {
    label: '类型:',
    placeholder: '请选择异常完工类型',
    hint: '请选择异常完工类型',
    title: '请选择异常完工类型',
  },
  { placeholder: '全部', hint: '全部', title: '全部' },
])('the sheet of "$label" is titled "$title"', ({ label, placeholder, ...texts }) => {
  expect(rowTexts(label, placeholder)).toEqual(texts)
})
