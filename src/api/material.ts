import { post, type Paging } from './operation'

/** A piece of sales content. */
export interface MaterialRecord {
  code: string
  title: string
  description?: string
  /** The address of the cover picture. */
  thumbnail: string
  /** 1: new. */
  showNew?: number
}

export const postPublishedMaterialList = post<
  { name: string } & Paging,
  { data: { list: MaterialRecord[]; total: number } }
>('api/dmcrm/app/v1/material/get-published-material-list')
