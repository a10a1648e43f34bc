import { flushPromises } from '@vue/test-utils'
import { expect, it } from 'vitest'
import { stages, updateAccidentCarInfo } from '@/api/serviceStation/accident'
import DateRow from '@/kit/form/DateRow.vue'
import PhotoGrid from '@/kit/media/PhotoGrid.vue'
import { mountPage, switchApps } from '@/testing/page'
import { cast } from '@server/core/cast'
import { nowText } from '@server/core/clock'
import { demoPhoto } from '@server/core/files'
import { accidents } from '@server/serviceStation/accidents'
import { loseAnswer, person, signInAs } from '@server/testing'
import edit from './edit.vue'

const url = demoPhoto('交强险保单')

/** The user writes and adds a photo, while a colleague adds a photo of another kind. */
async function writeTogether(processFinishTime: string) {
  await signInAs(cast.engineer)
  const page = await mountPage(edit, { id: '1' })
  await flushPromises()
  await page.get('textarea').setValue('已到场拍照')
  const ofOtherKind = page.findAllComponents(PhotoGrid).find(one => one.props('title') !== '定损单据')!
  ofOtherKind.props('photos')!.push({ url })
  await person(cast.secondEngineer)(updateAccidentCarInfo, {
    id: 1,
    processFinishTime,
    faultProgress: '信息齐全',
    materialOrderNoList: [],
    sellOrderNoList: [],
    busiAttachDTOList: [{ attachCode: 'documents', attachUrlList: [url] }],
  })
  await page.tap('保存')
  return page
}
const documents = () =>
  accidents.get(1)!.busiAttachDTOList.find(one => one.attachCode === 'documents')!.attachUrlList

/** Opens the form, and fills in what the first stage needs. */
async function enterStage() {
  await signInAs(cast.engineer)
  const page = await mountPage(edit, { id: '1' })
  await page.get('textarea').setValue('信息齐全')
  page.getComponent(DateRow).vm.$emit('update:modelValue', nowText())
  return page
}

it('tells of a stage that a colleague has finished meanwhile, and keeps both people’s entries', async () => {
  const { processStatus, progressList } = accidents.get(1)!
  const page = await writeTogether(nowText())
  expect(page.text()).toContain('已进入“保险报案”阶段')
  expect(accidents.get(1)!.progressList).toHaveLength(progressList.length + 1)
  await page.tap('保存')
  expect(accidents.get(1)!.processStatus).toBe(processStatus + 10)
  expect(documents()).toEqual([expect.stringContaining(url)])
})

it('says that the last stage is over, and still shows what was being written about it', async () => {
  await signInAs(cast.engineer)
  const page = await mountPage(edit, { id: '1' })
  await page.get('textarea').setValue('等待客户取车')
  const { progressList } = accidents.get(1)!
  accidents.update(1, {
    processStatus: stages.completed,
    progressList: [...progressList, { finishTime: nowText() }],
  })
  await switchApps()
  await page.shows('不能再修改')
  expect(page.get('textarea').element.value).toBe('等待客户取车')
  expect(page.texts('button')).not.toContain('保存')
})

it('tells whoever taps again after a lost answer that the stage is finished', async () => {
  const page = await enterStage()
  loseAnswer(/updateAccidentCarInfo/)
  const { processStatus } = accidents.get(1)!
  await page.tap('保存')
  await page.tap('保存')
  expect(page.text()).toContain('已进入“保险报案”阶段')
  expect(accidents.get(1)!.processStatus).toBe(processStatus + 10)
})

it('saves a correction after a lost answer without a question', async () => {
  await signInAs(cast.engineer)
  const page = await mountPage(edit, { id: '1' })
  loseAnswer(/updateAccidentCarInfo/)
  for (const text of ['已到场', '已到场拍照']) {
    await page.get('textarea').setValue(text)
    await page.tap('保存')
  }
  await page.shows('保存成功')
})

it('keeps the photos that a colleague has added in the same stage', async () => {
  const page = await writeTogether('')
  expect(page.text()).toContain('保存成功')
  expect(documents()).toEqual([expect.stringContaining(url)])
})
