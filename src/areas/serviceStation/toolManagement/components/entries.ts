import type { Component } from 'vue'
import IconScores from '~icons/lucide/activity'
import IconHandover from '~icons/lucide/arrow-left-right'
import IconMoney from '~icons/lucide/japanese-yen'
import IconBox from '~icons/lucide/package'
import IconRequisition from '~icons/lucide/refresh-cw'
import IconSearch from '~icons/lucide/search'
import IconSettings from '~icons/lucide/settings'
import IconBin from '~icons/lucide/trash-2'
import type { ToolReview } from '@/api/toolManagement/assessment'
import { link, type Link, type Tone } from '@/runtime/pages'

export interface Entry {
  label: string
  icon: Component
  tone: Tone
  address: Link
  /** The kind of decision that waits on the page. */
  review?: ToolReview
}

const entry = (label: string, icon: Component, tone: Tone, path: string, review?: ToolReview): Entry => ({
  label,
  icon,
  tone,
  address: link(`/serviceStation/toolManagement/${path}`),
  review,
})

export const headquartersEntries = [
  entry('工具配置', IconSettings, 'blue', 'toolManagement/toolConfig/index'),
  entry('工具查询', IconSearch, 'teal', 'common/toolQuery/index?type=factory'),
  entry('领料查询', IconRequisition, 'green', 'common/iwms/index?type=factory'),
  entry('盘点管理', IconBox, 'violet', 'toolManagement/inventory/index', 'count'),
  entry('报废审核', IconBin, 'red', 'common/scrap/index?type=factory', 'scrap'),
  entry('交接审批', IconHandover, 'amber', 'common/handover/index?type=factory', 'handover'),
  entry('赔偿审核', IconMoney, 'red', 'common/compensation/index?type=factory', 'compensation'),
  entry('考核评分', IconScores, 'blue', 'toolManagement/assessment/index'),
]

export const engineerEntries = [
  entry('工具查询', IconSearch, 'teal', 'common/toolQuery/index?type=me'),
  entry('领料查询', IconRequisition, 'green', 'common/iwms/index?type=me'),
  entry('工具盘点', IconBox, 'violet', 'myTool/inventory/index'),
  entry('工具交接', IconHandover, 'amber', 'common/handover/index?type=me'),
  entry('工具报废', IconBin, 'red', 'common/scrap/index?type=me'),
  entry('工具赔偿', IconMoney, 'red', 'common/compensation/index?type=me'),
  entry('考核评分', IconScores, 'blue', 'myTool/assessment/index'),
]
