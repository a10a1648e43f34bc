import { sum, sumBy } from 'es-toolkit'
import { expect } from 'vitest'
import { getDashboardOverview, getStationDetail } from '@/api/toolManagement/assessment'
import { createToolConfig, toggleToolConfigStatus, updateToolConfig } from '@/api/toolManagement/configs'
import * as counting from '@/api/toolManagement/inventory'
import * as orders from '@/api/toolManagement/orders'
import { updateStorageLocation } from '@/api/toolManagement/tools'
import { approvals } from '@server/core/approvals'
import { cast } from '@server/core/cast'
import { today } from '@server/core/clock'
import type { Stored } from '@server/core/database'
import { demoPhoto } from '@server/core/files'
import { requestIn, waitsWhileAsked, type Dice, type RandomWork } from '@server/randomWork'
import { materials } from '@server/serviceStation/catalogue'
import { stationStaff } from '@server/stations/cast'
import { person } from '@server/testing'
import type { Numbered } from './kinds'
import { compensations, configs, handovers, scraps, subTasks, tools } from './records'
import { takeIn } from './warehouse'

const hq = person(cast.headquarters)
const keepers = [cast.engineer, cast.secondEngineer, stationStaff.nanjing.engineers[0]].map(person)

/** One of the latest records, with its keeper, so that much happens to each. */
function someOf<T extends Numbered>({ oneOf }: Dice, records: { all(): Stored<T>[] }) {
  // Keeps only records of the three people who can be signed in here. The lookup of the keeper
  // below relies on it, as it would find nobody for any other record.
  const ours = records.all().filter(one => keepers.some(({ member }) => member.id === one.keeperId))
  // Only the last six take part: of ten such records, the fifth to the tenth.
  const record = oneOf(ours.slice(-6))
  return { record, keeper: keepers.find(({ member }) => member.id === record.keeperId)! }
}
function someTool({ oneOf }: Dice) {
  const keeper = oneOf(keepers)
  // The last four tools of that keeper, whatever their status, so one that is reserved, being paid
  // for or already scrapped can come up too.
  return { keeper, tool: oneOf(tools.where('keeperId', keeper.member.id).slice(-4)) }
}

/**
 * The giver's name and number can stay blank, because the order takes its giver from the caller
 * and not from the form.
 */
const handoverOf = (
  { instanceNo }: { instanceNo: string },
  receiver: Pick<orders.HandoverForm, 'toKeeper' | 'toEmployeeNo'>,
): orders.HandoverForm => ({
  ...receiver,
  fromKeeper: '',
  fromEmployeeNo: '',
  toPhone: '',
  handoverType: '调岗',
  planHandoverDate: today(),
  reason: '',
  remark: '',
  items: [{ instanceNo, photoUrls: [] }],
})

/**
 * The status picks the operation: PENDING_CONFIRM leads to the confirmation, anything else to the
 * approval. The caller must pass the person whose turn it is, since no role is checked here.
 */
const approveOrConfirm = ({ id, status }: ReturnType<typeof compensations.only>, who: typeof hq) =>
  who(status === 'PENDING_CONFIRM' ? orders.confirmCompensationOrder : orders.approveCompensationOrder, {
    id,
  })

export const randomWork: RandomWork = {
  steps: {
    'take a tool from the warehouse'(dice) {
      // This goes straight to the intake and not through a keeper's call. It may yield no tool,
      // because the step that configures parts can disable this one.
      takeIn(dice.oneOf(keepers).member.workNo, materials.only({ materialName: '扭矩扳手' }).materialNo)
    },
    'hand a tool over'(dice) {
      const { keeper, tool } = someTool(dice)
      // The receiver is drawn from the same three people, so it can be the giver himself.
      const { name: toKeeper, workNo: toEmployeeNo } = dice.oneOf(keepers).member
      return keeper(orders.createAndSubmitHandoverOrder, handoverOf(tool, { toKeeper, toEmployeeNo }))
    },
    'submit a hand-over that was saved or refused'(dice) {
      // The hand-over may also be one in review or a finished one, as the name of the step isn't
      // enforced by the pick.
      const { record, keeper } = someOf(dice, handovers)
      return keeper(orders.submitHandoverOrder, { id: record.id })
    },
    'save a hand-over as a draft'(dice) {
      const { keeper, tool } = someTool(dice)
      const { name: toKeeper, workNo: toEmployeeNo } = dice.oneOf(keepers).member
      return keeper(orders.saveHandoverOrderDraft, handoverOf(tool, { toKeeper, toEmployeeNo }))
    },
    async 'put a tool elsewhere'(dice) {
      const { keeper, tool } = someTool(dice)
      const storageLocation = `${dice.upTo(9)}号柜`
      await keeper(updateStorageLocation, { id: tool.id, storageLocation })
      // The whole record is compared, so the test fails as well if the move changes any field
      // besides the location.
      expect(tools.get(tool.id)).toEqual({ ...tool, storageLocation })
    },
    'drop an order about a tool'(dice) {
      // Each collection is drawn together with its own operation, so that an id never reaches the
      // operation of the other kind of order.
      const [records, operation] = dice.oneOf([
        [handovers, orders.abandonHandoverOrder],
        [scraps, orders.abandonScrapOrder],
      ] as const)
      // The type is given explicitly because the two collections hold different types, which share
      // only what Numbered describes.
      const { record, keeper } = someOf<Numbered>(dice, records)
      return keeper(operation, { id: record.id })
    },
    async 'scrap a tool'(dice) {
      const { keeper, tool } = someTool(dice)
      // Creating and submitting are two calls. If the second is refused, the order stays behind as
      // CREATED, and the step that drops orders can pick it up later.
      const id = await keeper(orders.createScrapOrder, {
        stationId: '',
        instanceNo: tool.instanceNo,
        scrapType: 'EXPIRE_SCRAP',
        usedDuration: '',
        scrapReason: '到期',
      })
      return keeper(orders.submitScrapOrder, { id })
    },
    async 'have tools counted'(dice) {
      const { name, workNo: employeeNo, orgId: stationId } = dice.oneOf(keepers).member
      // The plan names one keeper and his own station. It has to be dispatched afterwards, because
      // the sub task in which he counts comes from the dispatch.
      const task = await hq(counting.createInventoryMainTask, {
        inventoryType: '季度盘点',
        dispatchMode: '手动',
        stationIds: [stationId],
        keeperList: [{ name, employeeNo, stationId }],
        mainKeeperName: '刘洋',
        allStationFlag: false,
        planStartDate: today(),
        planEndDate: today(),
        remark: '',
      })
      return hq(counting.dispatchInventoryTask, { id: task!.id })
    },
    async 'count tools'(dice) {
      const { record, keeper } = someOf(dice, subTasks)
      // The lines are read right before they are sent, since a submission must cover the tools the
      // keeper has now, and other steps may have moved some since the dispatch.
      const { items = [] } = await keeper(counting.getInventorySubTaskDetail, { id: record.id })
      return keeper(counting.submitInventorySubTask, {
        id: record.id,
        items: items.map(({ instanceNo, toolName }): counting.CountedLine => ({
          instanceNo,
          toolName,
          photoUrls: [demoPhoto('工具')],
          ...(dice.isLucky(0.8)
            ? { physicalStatus: '正常' }
            : {
                physicalStatus: '异常',
                responsibilityType: dice.oneOf(counting.responsibilityTypes),
                abnormalDesc: '丢失',
              }),
        })),
      })
    },
    'configure which parts count as tools'(dice) {
      // The id is split off so that a new configuration isn't created with the id of an existing
      // one. The other two calls put it back.
      const { id, ...config } = dice.oneOf(configs.all())
      const { materialNo: materialCode } = dice.oneOf(materials.all().slice(0, 40))
      // The dice choose among functions, and the last pair of brackets calls the chosen one. A
      // list of plain calls would send all three requests.
      return dice.oneOf([
        () => hq(createToolConfig, { ...config, materialCode, toolName: '', unitPrice: 0 }),
        () => hq(updateToolConfig, { ...config, id }),
        () => hq(toggleToolConfigStatus, { id, status: dice.oneOf(['ACTIVE', 'DISABLED'] as const) }),
      ])()
    },
    'approve or confirm a compensation'(dice) {
      const { record, keeper } = someOf(dice, compensations)
      // Confirming is up to the keeper who is charged, and approving to headquarters, so the
      // person is chosen by the same status as the operation.
      return approveOrConfirm(record, record.status === 'PENDING_CONFIRM' ? keeper : hq)
    },
  },

  reads: {
    async 'read how many tools there are'(dice) {
      const { statistics, pending, stations = [] } = await hq(getDashboardOverview)
      // Each total must equal the sum over the stations. The name of the figure is passed as the
      // message, so a failure tells which of the three is off.
      for (const figure of ['totalTools', 'inUseTools', 'expireWarnings'] as const)
        expect(
          sumBy(stations, one => one[figure]),
          figure,
        ).toBe(statistics![figure])
      // Counts the records whose latest request still waits. One that was never submitted has no
      // approval and doesn't count.
      const asked = (all: { approvalId?: number }[]) =>
        all.filter(one => approvals.get(one.approvalId)?.state === 'waiting').length
      // Compensations are counted by their status instead, as they wait for headquarters without a
      // request of the approval flow.
      expect(pending).toEqual({
        handover: asked(handovers.all()),
        scrap: asked(scraps.all()),
        count: asked(subTasks.all()),
        compensation: compensations.all(one => one.status === 'PENDING_APPROVAL').length,
      })
      expect(statistics!.pendingApprovals).toBe(sum(Object.values(pending!)))
      const station = dice.oneOf(stations)
      // The detail of a station is its row of the overview plus the inventory status, so the rest
      // must equal that row once this is taken out.
      const { inventoryStatus, ...overview } = await hq(getStationDetail, { stationId: station.stationId })
      expect(overview).toEqual(station)
      expect(inventoryStatus.find(one => one.status === 'IN_USE')?.count).toBe(station.inUseTools)
    },
  },

  todos: {
    // A compensation is found by the order number in the to-do, whereas hand-overs and scrap
    // orders are found by the approval that requestIn reads from it. Those two are closed by
    // abandoning the order.
    工具赔偿: ({ bizNo: orderNo }, who) => approveOrConfirm(compensations.only({ orderNo }), who),
    工具交接单: ({ bizNo }, who) =>
      who(orders.abandonHandoverOrder, { id: handovers.only({ approvalId: requestIn(bizNo) }).id }),
    工具报废单: ({ bizNo }, who) =>
      who(orders.abandonScrapOrder, { id: scraps.only({ approvalId: requestIn(bizNo) }).id }),
    工具盘点: async ({ bizNo: id }, who) =>
      counting.isOpenForCounting(await who(counting.getInventorySubTaskDetail, { id })),
  },

  rules: {
    'a hand-over is in review while its request waits': waitsWhileAsked(
      handovers,
      'approvalId',
      one => one.status === 'IN_REVIEW',
    ),
    'a tool is being scrapped while its request waits': waitsWhileAsked(
      scraps,
      'approvalId',
      one => one.status === 'IN_REVIEW',
    ),
    'a tool waits in one hand-over at most, which alone holds it': () => () => {
      // A tool held twice makes the set smaller than the list: ids 3, 5, 5 give 2 against 3.
      const held = handovers.all(one => one.status === 'IN_REVIEW').flatMap(one => one.toolIds)
      expect(new Set(held).size).toBe(held.length)
      expect(tools.all(one => one.status === 'PENDING_HANDOVER' && !held.includes(one.id))).toEqual([])
    },
    'nobody pays for a tool that was written off': () => {
      // Finds the written-off scrap orders whose tool has a compensation that isn't ended. The
      // list is taken once at the start, and the returned check demands that it stays the same.
      const both = () =>
        scraps
          .all(one => one.status === 'WRITTEN_OFF')
          .filter(({ toolId }) => compensations.where('toolId', toolId).some(one => one.status !== 'ENDED'))
          .map(one => one.orderNo)
      const before = both() // the demo data may have some
      return () => expect(both()).toEqual(before)
    },
    'a tool is being paid for while its compensation is open': () => () => {
      // The prefix covers both PENDING_APPROVAL and PENDING_CONFIRM. The check below runs one way:
      // a COMPENSATING tool needs an open compensation, but an open compensation isn't checked for
      // the status of its tool.
      const open = compensations.all(one => one.status.startsWith('PENDING')).map(one => one.toolId)
      expect(new Set(open).size).toBe(open.length)
      expect(tools.all(one => one.status === 'COMPENSATING' && !open.includes(one.id))).toEqual([])
    },
  },
}
