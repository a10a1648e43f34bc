import { expect, it } from 'vitest'
import { basicChecks } from '@/api/marketing/inspectionRules'
import type { InspectionDetail, Itinerary } from '@/api/marketing/returnToCompanyInspection'
import { firstWrong } from '@/utils/checks'
import { cleanAmount, cleanCount, cleanMileage, newApplication, newCompany, toForm, toWire } from './form'
import { answer, chooseMeals } from './itinerary'

it.each([
  [cleanAmount, '12.345', '12.34'],
  [cleanAmount, '1.2.3', '1.23'],
  [cleanAmount, '12,', '12.'],
  [cleanAmount, '1,200', '1200'],
  [cleanAmount, '0.05', '0.05'],
  [cleanAmount, '0', '0'],
  [cleanAmount, '00', ''],
  [cleanAmount, '00.5', '.5'],
  [cleanAmount, '5.', '5.'],
  [cleanAmount, '.', ''],
  [cleanMileage, '0', ''],
  [cleanMileage, '12,5', '12.5'],
  [cleanMileage, '1.2.345km', '1.2345'],
  [cleanCount, '00.12', '12'],
])('cleans a typed number (%#)', (clean, typed, left) => expect(clean(typed)).toBe(left))

const withMeals = (fields: Itinerary) => ({
  ...newApplication(),
  itineraryList: [
    { itineraryTypeName: '用餐', ...fields },
    { itineraryTypeName: '参观', mealType: [] },
  ],
})
const loaded = (record: object) => toForm(record as InspectionDetail).itineraryList[0]

it.each([
  [[1, 2], 0],
  [[2], 2],
  [[], undefined],
])('sends the meals %j as %s, and reads them back', (mealType, code) => {
  const form = withMeals({ mealType })
  const sent = toWire(form)
  expect(sent.itineraryList.map(entry => entry.mealType)).toEqual([code, ''])
  expect(form.itineraryList[0].mealType).toEqual(mealType)
  expect(loaded(sent).mealType).toEqual(mealType)
})

it("makes a row of an entry's own lunch, and an empty one for a meal without any", () => {
  expect(loaded(withMeals({ mealType: 0, lunchMealTime: '2030-01-02' }))).toMatchObject({
    lunchList: [{ lunchMealTime: '2030-01-02', lunchRestaurantName: '' }],
    dinnerList: [{ dinnerMealTime: '' }],
  })
})

it('sends the edited companies in place of the loaded ones', () => {
  const form = toForm(toWire(newApplication()) as unknown as InspectionDetail)
  form.basicInfo.customerList[0].customerName = '新名称'
  expect(toWire(form).customerList[0].customerName).toBe('新名称')
})

it('has the restaurants again after a tap on 否 or on their meal by mistake', () => {
  const lunchList = [{ lunchMealTime: '2030-01-02', lunchRestaurantName: '1' }]
  const entry: Itinerary = { isArrangeMeal: 1, mealType: [1], lunchList, dinnerList: [] }
  answer(entry, 'isArrangeMeal', 0)
  expect(entry).toMatchObject({ mealType: [], lunchList: [], dinnerList: [] })
  answer(entry, 'isArrangeMeal', 1)
  expect(entry).toMatchObject({ mealType: [1], lunchList })
  chooseMeals(entry, [])
  expect(entry.lunchList).toEqual([])
  chooseMeals(entry, [1])
  expect(entry.lunchList).toEqual(lunchList)
})

it("asks at once for a customer where a government unit's name is left", () => {
  const { basicInfo } = newApplication()
  const info = {
    ...basicInfo,
    intentionCarNum: '5',
    customerList: [{ ...newCompany('V1'), customerName: '岚川市交通局' }],
  }
  expect(firstWrong(basicChecks(info))).toBe('请选择来访公司1')
  const ofUnit = { visitType: 2, receptionFeeLevel: '4', receptionFeeLevelName: '政府单位' }
  expect(firstWrong(basicChecks({ ...info, ...ofUnit, receptionFeeLevelDetail: '1' }))).toBe(
    '请填写来访背景/考察目的',
  )
})
