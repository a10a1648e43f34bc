import type { Id } from '@/api/customerBook'
import { noticeTypes } from '@/api/visits'
import { usePage } from '@/runtime/usePage'
import type { VisitMarket } from './market'

/** Questions to the server and the user around the steps of a visit. */
export function useStepQuestions({ api, book }: VisitMarket) {
  const { modal, loading, open } = usePage()
  /** Asks a yes or no question, in which both answers go on. */
  const ask = (content: string, title?: string) =>
    modal({ title, content, confirmText: '是', cancelText: '否', mustAnswer: true })
  return {
    /** Returns whether the visit can depart or start. */
    async checkNotice(visitId: Id) {
      const { flag, msg, type, visitIds } = await loading('加载中', () => api.checkVisitNotice({ visitId }))
      const content = '您上一段拜访的回程还未结束，请先前往结束再开始新的拜访'
      if (
        type === noticeTypes.openReturnTrip &&
        (await modal({ title: '提示', content, confirmText: '前往结束' }))
      ) {
        open(`${book.root}/visit/detail/startReturning`, { id: visitIds[0] })
        return false
      }
      if (!flag) await modal({ content: msg, showCancel: false })
      return flag
    },

    askSelfDrive: () =>
      modal({ content: '是否自驾前往拜访客', confirmText: '自驾', cancelText: '非自驾', mustAnswer: true }),

    /** Both answers end the visit. After a yes, its customer opens. */
    askToComplete: (title?: string) => ask('是否需要前往完善客户信息', title),

    /** Returns whether the trip home follows this visit. Asks the user, unless the server knows of further visits. */
    async askLastVisit() {
      const answer = await loading('加载中', () => api.checkReturnTrip()).catch(() => undefined)
      const replaces = '同一天只能记录一次回程，新的回程记录将会替换上一次的回程记录'
      if (answer?.hasRecordReturn)
        return ask(`您今日已经记录过一次回程了，${replaces}，此次拜访是否为今日最后一次拜访？`)
      if (answer && !answer.isLastVisit) return false
      const purpose = '如是当天最后一次拜访需记录回程打开，此数据将用作油补报销的凭证参考'
      return ask(answer ? purpose : `${purpose}。${replaces}`, '此次拜访是否为你今日最后一次拜访？')
    },
  }
}
