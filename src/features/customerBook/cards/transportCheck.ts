import { unanswered, type Transport } from '@/api/customerBook'
import type { Check } from '@/utils/checks'
import { isEmpty, isNotEmpty } from '@/utils/form'

const shortestPlan = 50

export function transportChecks(transport: Transport): Check[] {
  const { transportScale, onewayMileage, transportDesc, haveStation, meetRequire, haveStationPlan } =
    transport
  const isFilled = [transportScale, onewayMileage, transportDesc].some(isNotEmpty)
  const hasStation = haveStation === 1
  return [
    [isFilled && isEmpty(transportScale), '请输入运力规模'],
    [isFilled && isEmpty(onewayMileage), '请输入单程路线距离'],
    [isFilled && isEmpty(transportDesc), '请输入客户运力规模及缺口详情描述'],
    [hasStation && meetRequire === unanswered, '请选择是否满足场景需求'],
    [hasStation && isEmpty(transport.stationCount), '请输入充换电站数量'],
    [hasStation && isEmpty(transport.chargingGunCount), '请输入充电枪数量'],
    [hasStation && meetRequire === 0 && isEmpty(transport.nextPlan), '请输入下一步计划'],
    [haveStation === 0 && haveStationPlan === unanswered, '请选择是否有建站计划'],
    [
      haveStation === 0 &&
        haveStationPlan === 1 &&
        (transport.haveStationPlanDetail ?? '').trim().length < shortestPlan,
      '请输入客户近期建充换电站计划描述（不少于50个字）',
    ],
  ]
}
