/*
 * Lets headquarters choose which catalogue materials count as tools, and keeps the settings of
 * each. A stored configuration holds a material id and its settings; the material's fields and the
 * service life are joined on when it is read. Creating and updating share one check of the
 * settings. Apart from the category list, the routes are for factoryService.
 */
import { factoryService } from '@/api/audience'
import * as api from '@/api/toolManagement/configs'
import { toolUsers } from '@/api/toolManagement/service'
import { nowText } from '@server/core/clock'
import type { Stored } from '@server/core/database'
import { finds, pageOf } from '@server/core/lists'
import { visible } from '@server/core/records'
import { refuseUnless } from '@server/core/refusal'
import { serve } from '@server/core/serve'
import { materials, partWithNo } from '@server/serviceStation/catalogue'
import { categories, categoryName, type Config } from './kinds'
import { configs, materialOf } from './records'

const seen = visible(configs, '工具配置', () => true)

const answerOf = ({ materialId, ...config }: Stored<Config>): api.ToolConfig => ({
  ...config,
  ...materialOf(materialId),
  serviceLife: api.serviceLifeOf(categoryName(config.category)),
})

function checkedSettings({
  category,
  spec,
  equipCondition,
  participateInventory,
  purchaseChannel,
}: api.ToolSettings) {
  const options = api.configOptions
  // The category may come as a code or as a name. categoryName turns it into a name for this
  // check, but the value is stored as it was sent.
  refuseUnless(options.category.includes(categoryName(category)), '请选择工具分类')
  refuseUnless(options.equipCondition.includes(equipCondition), '请选择配备条件')
  refuseUnless(options.participateInventory.includes(participateInventory), '请选择是否参与盘点')
  refuseUnless(options.purchaseChannel.includes(purchaseChannel), '请选择采购渠道')
  return { category, spec: spec.trim(), equipCondition, participateInventory, purchaseChannel }
}

serve(api.askToolCategories, toolUsers, () => categories)

serve(api.getToolConfigList, factoryService, ({ toolName, status, ...page }) => {
  // The tool name and code come from the material, so the search can only run after answerOf has
  // joined them on. An empty status lets all rows through.
  const rows = configs.all(one => !status || one.status === status).map(answerOf)
  return pageOf(rows.filter(one => finds(toolName, one.toolName, one.materialCode)).toReversed(), page)
})

serve(api.searchMaterials, factoryService, ({ keyword, ...page }) => {
  const found = materials.all(part => !part.variantOf && finds(keyword, part.materialNo, part.materialName))
  return pageOf(found, page, ({ id }) => materialOf(id))
})

serve(api.createToolConfig, factoryService, form => {
  const part = partWithNo(form.materialCode)
  refuseUnless(part, '请先选择物料')
  // One configuration per material, whatever its status: a disabled one also blocks a second.
  refuseUnless(!configs.where('materialId', part.id).length, '该物料已配置为工具')
  configs.insert({ ...checkedSettings(form), materialId: part.id, status: 'ACTIVE', createTime: nowText() })
})

// The material of a configuration can't be changed here, since checkedSettings returns nothing but
// the five settings.
serve(
  api.updateToolConfig,
  factoryService,
  (form, call) => void configs.update(seen(call).need(form.id).id, checkedSettings(form)),
)
serve(
  api.toggleToolConfigStatus,
  factoryService,
  ({ id, status }, call) => void configs.update(seen(call).need(id).id, { status }),
)
