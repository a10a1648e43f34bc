import { flushPromises } from '@vue/test-utils'
import { expect, it } from 'vitest'
import { updateAccidentCarInfo } from '@/api/serviceStation/accident'
import { mountPage } from '@/testing/page'
import { cast } from '@server/core/cast'
import { nowText } from '@server/core/clock'
import { demoPhoto } from '@server/core/files'
import { accidents } from '@server/serviceStation/accidents'
import { person, signInAs } from '@server/testing'
import edit from './edit.vue'

it('tells of a stage that a colleague has finished meanwhile, and keeps both people’s entries', async () => {
  await signInAs(cast.engineer)
  const { processStatus, progressList } = accidents.get(1)!
  const page = await mountPage(edit, { id: '1' })
  await flushPromises()
  await page.get('textarea').setValue('已到场拍照')
  const url = demoPhoto('交强险保单')
  await person(cast.secondEngineer)(updateAccidentCarInfo, {
    id: 1,
    processFinishTime: nowText(),
    faultProgress: '信息齐全',
    materialOrderNoList: [],
    sellOrderNoList: [],
    busiAttachDTOList: [{ attachCode: 'documents', attachUrlList: [url] }],
  })

  const save = async () => {
    await page
      .findAll('button')
      .find(one => one.text() === '保存')!
      .trigger('click')
    await flushPromises()
  }
  await save()
  expect(page.text()).toContain('已进入“保险报案”阶段')
  expect(accidents.get(1)!.progressList).toHaveLength(progressList.length + 1)
  await save()
  const { processStatus: now, busiAttachDTOList } = accidents.get(1)!
  expect(now).toBe(processStatus + 10)
  expect(busiAttachDTOList.find(one => one.attachCode === 'documents')!.attachUrlList).toEqual([
    expect.stringContaining(url),
  ])
})
