import type { ExclusiveServiceRecord, ReturnVisit } from '@/api/svcdesk/exclusive'

/** The differences between the result of a return visit and that of a service record. */
export const subjectOf = (data: ReturnVisit | ExclusiveServiceRecord) =>
  'visitId' in data
    ? {
        id: data.visitId,
        isBack: true,
        source: {
          thirdBizId: data.visitId,
          thirdBizType: 'EXCLUSIVE_VISIT' as const,
          thirdBizNo: data.visitNo,
        },
        vehicles: data.deviceList.map(one => ({
          ...one,
          label: [one.modelName, one.plate, one.deviceCode].join('-'),
        })),
        texts: {
          next: '下次回访',
          close: '关闭回访',
          closed: '关闭回访单成功',
          failed: '关闭回访单失败，请稍后重试',
        },
      }
    : {
        id: data.businessId,
        isBack: false,
        source: {
          thirdBizId: data.businessId,
          thirdBizType: 'EXCLUSIVE_ISSUE' as const,
          thirdBizNo: data.businessNo,
        },
        vehicles: [],
        texts: {
          next: '下次沟通',
          close: '关闭服务',
          closed: '关闭服务单成功!',
          failed: '关闭服务单失败，请稍后重试',
        },
      }

/**
 * Sends one of a save's requests, unless it is `done` with the same content (`said`). The error of a failed request has the
 * page's text as `failure`.
 */
export const unfinished =
  (done: Record<string, string | true>) =>
  async (name: string, failure: string, send: () => Promise<unknown>, said: string | true = true) => {
    if (done[name] === said) return
    delete done[name]
    await send().catch(error => {
      throw Object.assign(error, { failure })
    })
    done[name] = said
  }
