/*
 * Books a part out of the warehouse to an engineer, and offers a development page to do so by
 * hand. The form's post runs takeIn in a transaction, which stores a requisition and, if the part
 * has an active configuration, a tool and its first note. The same page is then shown again with
 * the outcome.
 */
import { nowText } from '@server/core/clock'
import { transaction } from '@server/core/database'
import { developmentRoute } from '@server/core/development'
import { html, htmlPage } from '@server/core/html'
import { orderNumber } from '@server/core/orderNumbers'
import { refuseUnless } from '@server/core/refusal'
import { materials, partWithNo } from '@server/serviceStation/catalogue'
import { findEngineers } from '@server/stations/stations'
import { configs, keeperWith, note, requisitions, tools } from './records'

/** Takes in a requisition from the warehouse system. Its part becomes a tool if an active configuration says so. */
export function takeIn(workNo: string, materialNo: string) {
  const keeper = keeperWith(workNo)
  const part = partWithNo(materialNo)
  refuseUnless(keeper && part, '请选择领料人和物料')
  // Without an active configuration, instanceNo stays undefined. The requisition is stored all the
  // same, with a line that lacks a number, and no tool follows. It has to be inserted first
  // because the tool refers to its id.
  const config = configs.where('materialId', part.id).find(one => one.status === 'ACTIVE')
  const owned = { keeperId: keeper.id, stationId: keeper.orgId, createTime: nowText() }
  const instanceNo = config && orderNumber('GJ')
  const { id: requisitionId, outboundOrderNo } = requisitions.insert({
    ...owned,
    outboundOrderNo: orderNumber('LL'),
    receiveType: '补充领用',
    delayMinutes: 0,
    retryCount: 0,
    lines: [{ materialId: part.id, instanceNo }],
  })
  if (!instanceNo) return
  const tool = tools.insert({
    ...owned,
    instanceNo,
    configId: config.id,
    requisitionId,
    status: 'IN_USE',
    storageLocation: '',
  })
  note(tool.id, keeper.id, '领用工具', outboundOrderNo)
  return tool
}

/**
 * Also offers parts marked as tools that have no configuration, and parts whose configurations are
 * all inactive, so the form can lead to either outcome.
 */
function page(outcome = '') {
  const keepers = findEngineers()
  const parts = materials.all(part => Boolean(part.isTool || configs.where('materialId', part.id).length))
  const form = html`<form method="post">
    <select name="workNo" aria-label="领料人">
      ${keepers.map(one => html`<option value="${one.workNo}">${one.userName} · ${one.companyName}</option>`)}
    </select>
    <select name="materialNo" aria-label="物料">
      ${parts.map(one => html`<option value="${one.materialNo}">${one.materialName}</option>`)}
    </select>
    <button>出库</button>
  </form>`
  return htmlPage('工具领料出库', html`${outcome && html`<p role="status">${outcome}</p>`}${form}`)
}

developmentRoute('warehouse', http => http.html(page()))

// The transaction keeps requisition, tool and note together: a failure halfway leaves none of
// them. An undefined result means that the requisition was stored without a tool.
developmentRoute(
  'warehouse',
  async http => {
    const { workNo, materialNo } = (await http.req.parseBody()) as Record<string, string>
    const tool = transaction(() => takeIn(workNo, materialNo))
    return http.html(page(tool ? `已建立工具 ${tool.instanceNo}` : '接入失败：该物料没有启用的工具配置'))
  },
  'post',
)
