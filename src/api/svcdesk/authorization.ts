import { post, type Paging } from '@/api/operation'
import type { CodeOf } from '@/utils/codes'
import type { ListOf } from './workOrders'

export const absenceStates = { ahead: 0, running: 1, ended: 2 } as const

export interface Authorization {
  id: number
  authorizeAccountName: string
  status: CodeOf<typeof absenceStates>
  remark: string
  content: string
  createTime: string
  startTime: string
  endTime: string
}

export const absenceReasons = ['出差', '休假', '其它']

export const getAuthorize = post<Paging & { operAccountId?: number }, ListOf<Authorization>>(
  'api/svcdesk/app/v1/getAuthorize',
)
export const closeAuthorize = post<{ id: number }>('api/svcdesk/app/v1/closeAuthorize')
export const addAuthorize = post<
  Pick<Authorization, 'startTime' | 'endTime' | 'content' | 'remark' | 'authorizeAccountName'> & {
    authorizeAccountId: number
    authorizeAccountPhone: string
    operAccountId?: number
  }
>('api/svcdesk/app/v1/addAuthorize')
