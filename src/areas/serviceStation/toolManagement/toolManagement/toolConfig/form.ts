import { configOptions, type ToolConfig, type ToolSettings } from '@/api/toolManagement/configs'
import { failing, leaveAfter } from '@/areas/serviceStation/toolManagement/components/sending'

/** A configuration as the forms hold it, and as the list hands it over. */
export const handedConfig = (config: ToolConfig, cat: string) => ({
  id: config.id,
  matCode: config.materialCode,
  name: config.toolName,
  cat,
  price: config.unitPrice,
  spec: config.spec ?? '',
  equip: config.equipCondition ?? '',
  countable: config.participateInventory ?? '',
  channel: config.purchaseChannel ?? '',
  rawStatus: config.status,
})

export const blankForm = () => ({
  matCode: '',
  name: '',
  price: undefined as number | undefined,
  cat: configOptions.category[0],
  spec: '',
  equip: configOptions.equipCondition[0],
  countable: configOptions.participateInventory[0],
  channel: configOptions.purchaseChannel[0],
})
export type ConfigForm = ReturnType<typeof blankForm>

export const settingsOf = ({ cat, spec, equip, countable, channel }: ConfigForm): ToolSettings => ({
  category: cat,
  spec,
  equipCondition: equip,
  participateInventory: countable,
  purchaseChannel: channel,
})

export const saving = { failed: failing('保存失败', '网络请求失败'), done: '保存成功', leaveAfter }
