/*
 * Tells the tour how to open the tool management pages, as three tours with a root and a visitor
 * each. A page gets either a fixed query or a function that looks up a fitting record at the
 * back-end when the page is about to be opened. Such a lookup hands over the whole record as JSON
 * text in `data`, or just its number or id.
 */
import { cast, orgs, type Ask } from '@e2e/support'
import { tour } from '@e2e/tour/examples'
import type { Page } from '@/api/operation'
import { getEngineerAssessmentIndicators } from '@/api/toolManagement/assessment'
import { getToolConfigList } from '@/api/toolManagement/configs'
import { getInventoryMainTasks, getInventorySubTasks } from '@/api/toolManagement/inventory'
import { getCompensationOrdersMe, getHandoverOrdersMe, getScrapOrdersMe } from '@/api/toolManagement/orders'
import type { ListQuery } from '@/api/toolManagement/service'
import { expiryOf, getIwmsReceiveRecordsMe, getToolInstanceListMe } from '@/api/toolManagement/tools'

/**
 * Asks for a page of one row and takes that row. An empty list gives undefined: `handed` then
 * passes on an undefined `data`, while a caller that reads a field of the row throws, which the
 * tour notes for that page.
 */
const first = async <Row>(ask: Ask, list: (query: ListQuery) => Promise<Page<Row>>, status?: string) =>
  (await ask(list, { pageNum: 1, pageSize: 1, status })).list[0]

const handed = (list: (query: ListQuery) => Promise<Page<object>>, status?: string) => ({
  query: async (ask: Ask) => ({ type: 'me', data: JSON.stringify(await first(ask, list, status)) }),
})
/**
 * The expiry is worked out here from each row, so up to 1000 tools are fetched and searched. An
 * overdue tool beyond them isn't found.
 */
const overdueTool = {
  async query(ask: Ask) {
    const { list } = await ask(getToolInstanceListMe, { pageNum: 1, pageSize: 1000 })
    return { type: 'me', data: JSON.stringify(list.find(tool => expiryOf(tool) === 'OVERDUE')) }
  },
}
const engineer = {
  query: async (ask: Ask) => ({ data: JSON.stringify((await ask(getEngineerAssessmentIndicators, {}))[0]) }),
}
const me = { query: { type: 'me' } }
/**
 * `as` goes before the tour's visitor, so headquarters opens these pages even in a tour of the
 * engineer.
 */
const factory = { as: cast.headquarters, query: { type: 'factory' } }

export const common = tour('/serviceStation/toolManagement/common', cast.engineer, {
  'compensation/index': factory,
  'compensation/detail': {
    query: async ask => ({ no: (await first(ask, getCompensationOrdersMe, 'PENDING_CONFIRM')).orderNo }),
  },
  'handover/index': me,
  'handover/detail': {
    query: async ask => ({ type: 'me', id: (await first(ask, getHandoverOrdersMe, 'REJECTED')).id }),
  },
  'handover/new': handed(getToolInstanceListMe, 'IN_USE'),
  'iwms/index': factory,
  'iwms/detail': handed(getIwmsReceiveRecordsMe, 'PARTIAL'),
  'scrap/index': me,
  'scrap/detail': handed(getScrapOrdersMe, 'IN_REVIEW'),
  'scrap/new': overdueTool,
  'toolQuery/index': factory,
  'toolQuery/detail': overdueTool,
})

export const mine = tour('/serviceStation/toolManagement/myTool', cast.engineer, {
  'assessment/detail': engineer,
  'inventory/detail': handed(getInventorySubTasks, 'COMPLETED'),
  'inventory/new': handed(getInventorySubTasks, 'REJECTED'),
})

export const headquarters = tour('/serviceStation/toolManagement/toolManagement', cast.headquarters, {
  'assessment/detail': engineer,
  'assessment/station': { query: { stationId: orgs.dealer.id, stationName: orgs.dealer.name } },
  'inventory/detail': handed(getInventoryMainTasks, 'COMPLETED'),
  'toolConfig/edit': {
    // The query names some fields differently from the list, such as `matCode` for `materialCode`,
    // so `handed` won't do here.
    async query(ask) {
      const { id, materialCode, toolName, unitPrice, spec, category, status } = await first(
        ask,
        getToolConfigList,
      )
      return {
        data: JSON.stringify({
          id,
          matCode: materialCode,
          name: toolName,
          price: unitPrice,
          spec,
          cat: category,
          rawStatus: status,
        }),
      }
    },
  },
})
