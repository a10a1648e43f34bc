import { range } from 'es-toolkit'
import * as repairing from '@/api/serviceStation/accident'
import { timeAgo } from '@server/core/clock'
import { demoPhoto } from '@server/core/files'
import { expectEqual, ways, type RandomWork } from '@server/randomWork'
import { accidents } from './accidents'
import { sales, isValid } from './terminalSales/sales'
import { managerOf, managers } from './testing'

const firstPage = { pageNum: 1, pageSize: 20 }

export const randomWork: RandomWork = {
  steps: {
    async 'report an accident'(dice) {
      const who = dice.oneOf(managers)
      const { engineers } = await who(repairing.getAccidentChoices, {})
      return who(repairing.addAccidentCar, {
        vin: dice.oneOf(accidents.all()).vin,
        faultTime: timeAgo(dice.upTo(40), 'hour'),
        faultType: dice.upTo(4),
        faultLevel: dice.upTo(3),
        dutyWorkerNo: String(dice.oneOf(engineers).dicCode),
        customerName: '恒远物流有限公司',
        faultReason: '雨天路滑',
        faultDesc: '前保险杠损坏',
      })
    },
    async 'go on with the repair of an accident'(dice) {
      const { id, orgId, linked, processStatus } = dice.oneOf(accidents.all().slice(-8))
      const who = managerOf(orgId)
      const ordersOf = async (busiType: repairing.LinkedKind) => {
        const { list } = await who(repairing.queryBusinessOrderNo, { faultId: id, busiType, ...firstPage })
        const added = dice.isLucky(0.3) && list.length ? [dice.oneOf(list)] : []
        return [...linked[busiType], ...added].map(one => one.orderNo)
      }
      return who(repairing.updateAccidentCarInfo, {
        id,
        processFinishTime: dice.isLucky() ? timeAgo(dice.upTo(3) - 1, 'hour') : '',
        faultProgress: '已完成',
        materialOrderNoList: await ordersOf(repairing.linkedKinds.bought),
        sellOrderNoList: await ordersOf(repairing.linkedKinds.sold),
        busiAttachDTOList: ['scene', 'repaired'].map(attachCode => ({
          attachCode,
          attachUrlList: processStatus === repairing.stages.delivery ? [demoPhoto(attachCode)] : [],
        })),
      })
    },
  },

  rules: {
    'an accident goes its way, stage by stage, and names orders that stand': () => {
      const { stages } = repairing
      const check = ways(
        accidents,
        'processStatus',
        Object.fromEntries(
          range(stages.informationGathering, stages.completed, 10).map(stage => [stage, [stage + 10]]),
        ),
      )()
      return () => {
        check()
        for (const { linkBusiNo, processStatus, progressList, linked } of accidents.all()) {
          const times = progressList.map(one => one.finishTime)
          expectEqual(times.length, processStatus / 10, linkBusiNo)
          expectEqual(times, times.toSorted(), linkBusiNo)
          const sold = linked[repairing.linkedKinds.sold]
          expectEqual(
            sold.filter(one => !isValid(sales.get(one.id)!)),
            [],
            linkBusiNo,
          )
        }
      }
    },
  },
}
