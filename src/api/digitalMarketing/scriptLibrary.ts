import { get, ok200, type Page, type Paging } from '@/api/operation'

export interface TalkScript {
  id: number
  content: string
  /** The field of the lead that the script asks about, and its label. */
  associatedField?: string
  associatedFieldName?: string
}
/** What to say to a lead at a stage, with his name filled in. 100 and 110 stand for the two revisits. */
export const queryTalkLibraryList = get<
  { followStatus: number; customerName: string; clueId?: string; clueSource?: string },
  TalkScript[] | undefined
>('api/dmcrm/app/v1/talkLibrary/list/personal', ok200)

export interface LibraryScript {
  id: number
  keyWords?: string
  content: string
  modifyTime?: string
}
/** `id` names a category. */
export const scriptQueryPage = get<
  { keyWord?: string; status: 1; id?: number | '' } & Paging,
  Page<LibraryScript>
>('api/dmcrm/mgmt/v1/speech/template/queryPage', { paging: ['page', 'size'] })
/** The categories of scripts. */
export const getStatus = get<void, { id: number; categoryName: string }[]>(
  'api/dmcrm/mgmt/v1/speech/category/load',
)

/** What customers ask. Both texts are formatted. */
export const queryClustomerQuestionList = get<
  { typeId?: number | ''; keyWord?: string },
  { question: string; standardAnswer: string }[]
>('api/dmcrm/app/v1/marketingHundredQuestion/possibleList', ok200)
export const queryClustomerQuestionTypeList = get<{ type?: string }, { id: number; name: string }[]>(
  'api/dmcrm/app/v1/marketingHundredQuestionType/list',
  ok200,
)
