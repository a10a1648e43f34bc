import { expect, test } from 'vitest'
import { getToolConfigList, updateToolConfig } from '@/api/toolManagement/configs'
import DictRow from '@/kit/form/DictRow.vue'
import { t } from '@/locale'
import { mountPage } from '@/testing/page'
import { cast } from '@server/core/cast'
import { configs } from '@server/serviceStation/toolManagement/records'
import { person, signInAs } from '@server/testing'
import Edit from './edit.vue'
import { handedConfig, settingsOf } from './form'

test('whoever changes the same of a tool as a colleague is asked to check it before he saves again', async () => {
  await signInAs(cast.headquarters)
  const [config] = (await getToolConfigList({ pageNum: 1, pageSize: 1 })).list
  const page = await mountPage(Edit, { data: JSON.stringify(handedConfig(config, '检测类')) })
  const row = page.getComponent(DictRow)
  const choose = (category: string) => row.vm.$emit('update:modelValue', category)
  choose('金属类')
  const theirs = settingsOf(handedConfig(config, '功能类'))
  await person(cast.headquarters)(updateToolConfig, { ...theirs, id: config.id })
  await page.tap('保存')
  await page.shows(t('record.clash'))
  expect(row.text()).toContain('功能类')
  choose('金属类')
  await page.tap('保存')
  await page.shows('保存成功')
  expect(configs.get(config.id)!.category).toBe('金属类')
})
