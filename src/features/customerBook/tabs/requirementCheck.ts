/*
 * Builds the checks of one requirement, each starting with the condition that makes it fail; an
 * amount that is empty, zero or no number fails, while an empty `truckRefResps` passes.
 */
import type { CustomerIntention } from '@/api/customerBook'
import type { Check } from '@/utils/checks'

export const requirementChecks = (
  { predictBuyTime, truckRefResps }: CustomerIntention,
  position: number,
): Check[] => [
  [!predictBuyTime, `请选择用户需求${position}的预计购车时间`],
  [truckRefResps.some(truck => !truck.predictBuyCarName), `请填写用户需求${position}的意向购车信息`],
  [
    truckRefResps.some(truck => !(Number(truck.buyNum) > 0)),
    `用户需求${position}的意向购车数量应大于0`,
    `用户需求${position}购车数量`,
  ],
]
