const work = {
  找到场景: ['确认客户的运输场景', '完善公司信息'],
  找到人物: ['找到购车决策者', '了解决策者的立场'],
  建立信任: ['完成上门拜访', '邀请参观或试驾'],
  挖掘需求: ['确认运营线路', '确认购车预算和时间'],
  提供方案: ['完成竞品分析', '提交车型和金融方案'],
  签约成交: ['确认合同条款', '签订合同'],
}

/** The sales stages in their order, each with its checklist. */
export const stages = Object.entries(work).map(([name, items], place) => ({
  id: place + 1,
  name,
  workItems: items.map((item, nth) => ({ id: (place + 1) * 10 + nth + 1, name: item })),
}))
