import { test } from 'vitest'
import { allSamples } from './samples'
import { expectEvents, expectNoWarning } from './testing'

const truck = '{"type":"predictBuyCarName","data":{"dicCode":1,"dicValue":"KT380 载货车"},"infoIndex":2}'
const goals = '{"label":"试驾邀约,看车,谈价","value":"试驾邀约,看车,谈价"'
const chosenDate = (data: string, rest = '') =>
  `callbackPickerValue {"type":"planVisitTime","data":"${data}"${rest}}`

test.each([
  ['uni-newSelectPicker1', 'empty', '意向车型 确认', []],
  ['uni-newSelectPicker1', 'empty', '意向车型 KT380 取消 意向车型 确认', [`callbackPickerValue ${truck}`]],
  ['selectPopup', 'single', '确定', ['confirm 1 {"label":"送车上门","name":1}', 'close']],
  ['selectPopup', 'multiple', '到店 委托 确定', ['confirm [] []', 'close']],
  ['selectPopup', 'multiple', '取消', ['close']],
  ['SingleSelect', 'contacts', '周宁 确认', ['submit []']],
  ['MultipleSelect', 'with a text', '确认', ['close', `submit ${goals}`]],
  ['MultipleSelect', 'goals', '需求沟通 确认', ['close', 'submit {"label":"试驾邀约,其他,需求沟通"']],
  ['MultiSelector', 'some', '牵引车 确定', ['input [1,2,0]', 'change [{"name":"载货车"']],
  ['MultiSelector', 'all', '取消全选 确定', ['input []', 'change []']],
  ['search-picker', 'stations', '确认', ['close', 'confirm ""']],
  ['search-picker', 'stations', '北岭 确认', ['close', 'confirm {"id":2,"franchiseeName":"北岭服务站"}']],
  [
    'popup-search',
    'single',
    '恒远 泰田 确认',
    ['popupshow false', 'popupshow true', 'submit [0]', 'popupshow false'],
  ],
  [
    'popup-search',
    'single',
    '恒远 恒远 确认',
    ['popupshow false', 'popupshow true', 'submit []', 'popupshow false'],
  ],
  [
    'popup-search',
    'multiple',
    '北岭 恒远 确认',
    ['popupshow false', 'popupshow true', 'submit [1,0]', 'popupshow false'],
  ],
  ['MultiSelectTabs', 'all', '场景 车队', ['input [1]', 'change [1]', 'input [1,2]', 'change [1,2]']],
  ['MultiSelectTabs', 'one', '车队', ['input null', 'change null']],
  ['uni-newDatePicker', 'empty', '拜访日期 确定', [chosenDate('2024-03-05 09:07:00', ',"infoIndex":1')]],
  [
    'uni-newDatePicker',
    'any past date',
    '拜访 2月 确定',
    [chosenDate('2024-02-05 00:00:00', ',"infoIndex":0')],
  ],
  ['my-date-picker', 'from now on', '确定', [chosenDate('2024-03-05 09:07:00')]],
])('%s, %s: %s', async (component, state, taps, events) => {
  await expectEvents(await allSamples[component](), state, taps, events)
})

test.each(Object.keys(allSamples))('%s shows all its states without a warning', async component => {
  await expectNoWarning(await allSamples[component]())
})
