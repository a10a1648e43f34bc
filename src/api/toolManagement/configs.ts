import { get, post, put, type Page, type Paging } from '@/api/operation'
import { paged, root, tool, type ById } from './service'

/** What a configuration can say; the first of each is the usual one. The texts are also the values. */
export const configOptions = {
  category: ['检测类', '金属类', '功能类', '防护类'],
  equipCondition: ['每人/个', '直服/个'],
  participateInventory: ['是', '否'],
  purchaseChannel: ['配件系统', 'MRO采购'],
}
export type ToolSettings = Record<keyof typeof configOptions | 'spec', string>

/** In years, by the category's name. */
export const serviceLifeOf = (category: string) => (category === '防护类' ? 1 : 3)

export interface MaterialOption {
  materialCode: string
  toolName: string
  unitPrice: number
}

/** A part of the catalogue that counts as a tool. Its `category` is a code or a name. */
export interface ToolConfig extends MaterialOption, ToolSettings {
  id: number
  status: 'ACTIVE' | 'DISABLED'
  serviceLife: number
  createTime: string
  /** Joined by commas. */
  photoUrls?: string
  expireAction?: string
  supplier?: string
  oldPartHandle?: string
  inspectionStandard?: string
  description?: string
}

export interface ToolCategory {
  categoryCode: string
  categoryName: string
}

const configs = `${root}/tool-configs`

export const getToolConfigList = get<Paging & { toolName?: string; status?: string }, Page<ToolConfig>>(
  configs,
  paged,
)
/** Finds parts of the catalogue, to make tools of them. */
export const searchMaterials = get<Paging & { keyword?: string }, Page<MaterialOption>>(
  `${configs}/materials`,
  paged,
)
export const createToolConfig = post<MaterialOption & ToolSettings>(configs, tool)
export const updateToolConfig = put<ById & ToolSettings>(`${configs}/{id}`, tool)
export const toggleToolConfigStatus = put<ById & Pick<ToolConfig, 'status'>>(
  `${configs}/{id}/toggle-status`,
  tool,
)
export const askToolCategories = get<void, ToolCategory[] | undefined>(`${configs}/categories`, tool)

let categories: ReturnType<typeof askToolCategories> | undefined

export const clearCategoriesCache = () => void (categories = undefined)

/** Loads the categories once, and again only if that has failed. */
export function getToolCategories() {
  if (!categories) {
    categories = askToolCategories()
    categories.then(list => list ?? clearCategoriesCache(), clearCategoriesCache)
  }
  return categories
}
