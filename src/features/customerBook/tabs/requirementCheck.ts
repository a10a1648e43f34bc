import type { CustomerIntention } from '@/api/customerBook'

/** What the requirement at a position lacks, as the user is told it. */
export function missingInRequirement({ predictBuyTime, truckRefResps }: CustomerIntention, position: number) {
  if (!predictBuyTime) return `请选择用户需求${position}的预计购车时间`
  if (truckRefResps.some(truck => !truck.predictBuyCarName)) return `请填写用户需求${position}的意向购车信息`
  if (truckRefResps.some(truck => !(Number(truck.buyNum) > 0)))
    return `用户需求${position}的意向购车数量应大于0`
}
