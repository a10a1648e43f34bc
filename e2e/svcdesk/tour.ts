/*
 * Lists the service desk's pages for the tour, grouped by path and by the cast member who opens
 * them. Pages that need parameters get an example, mostly a function that asks the backend for a
 * record when it is called, so no id is written down here. A query that takes the first entry of a
 * list throws if the list is empty, so the backend's data must hold at least one such record.
 */
import { exclusiveServiceList, returnVisitList } from '@/api/svcdesk/exclusive'
import { appointmentorderList } from '@/api/svcdesk/reservation'
import { getTravelOrderByVisitNo, travelSingleVistors } from '@/api/svcdesk/travel'
import { appealList, feedbackList } from '@/api/svcdesk/workOrders'
import { cast, today, type Ask } from '@e2e/support'
import { tour } from '@e2e/tour/examples'
import { firstPage, orderAbout } from './orders'

const lin = cast.serviceAdvisor
/**
 * Nothing is asked until query runs. The order is looked up among those of whoever ask belongs to,
 * so the text must occur in one of that person's orders.
 */
const about = (text: string) => ({ query: async (ask: Ask) => ({ id: (await orderAbout(ask, text)).id }) })

export default [
  tour('/svcdesk/myOrder', lin, {
    details: about('方向跑偏'),
    solution: about('方向跑偏'),
    transfer: about('方向跑偏'),
    tag: {
      // Reached by a tap in the order's details instead of by an address of its own. It reuses the
      // query of about to find the order.
      async via(phone, backend) {
        await phone.open('/svcdesk/myOrder/details', await about('方向跑偏').query(backend.as(lin)))
        await phone.tap('编辑标签')
      },
    },
  }),
  tour('/svcdesk/authorization', lin),
  tour('/svcdesk/problem', lin),
  tour('/svcdesk/exclusive', lin, {
    'order/details': about('密封条'),
    'back/detail': {
      query: async ask => ({ id: (await ask(returnVisitList, { state: 2, ...firstPage })).list[0].visitId }),
    },
    'service/detail': {
      query: async ask => ({ id: (await ask(exclusiveServiceList, firstPage)).list[0].businessId }),
    },
  }),
  tour('/svcdesk/appeal', cast.supervisor, {
    details: { query: async ask => ({ id: (await ask(appealList, firstPage)).list[0].issueId }) },
  }),
  tour('/svcdesk/feedback', lin, {
    details: {
      query: async ask => ({
        id: (await ask(feedbackList, { feedbackStatus: '1', ...firstPage })).list[0].id,
      }),
    },
  }),
  tour('/svcdesk/reservation', lin, {
    detail: {
      // The page's parameter has another name than the record's field: appointmentOrderId is
      // filled from id.
      query: async ask => ({ appointmentOrderId: (await ask(appointmentorderList, firstPage)).list[0].id }),
    },
  }),
  tour('/svcdesk/checkTravelTicket', cast.headquarters, {
    appointmentDetail: { query: { visitTime: `${today} 00:00:00` } },
    scanAppointmentDetail: {
      // Takes two requests: the list gives the number of an order that still has someone to check
      // in (a noCheckNum of 0 is passed over), and the order gives its id and the first visitor's
      // code.
      async query(ask) {
        const { visitNo } = (await ask(travelSingleVistors, { currentTime: today })).list.find(
          one => one.noCheckNum,
        )!
        const { id, visitorList } = await ask(getTravelOrderByVisitNo, { visitNo })
        return { id, currentVisitCode: visitorList![0].visitCode }
      },
    },
  }),
]
