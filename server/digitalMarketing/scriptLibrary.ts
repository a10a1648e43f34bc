/*
 * Serves the texts that help a consultant talk to customers: scripts for each stage of a lead, and
 * standard answers to common questions. Both live in constants here, and their ids are computed
 * from their place in these. One helper fills the names into the scripts of a stage, for the
 * lookup during a call as well as for the searchable library.
 */
import { storeStaff } from '@/api/audience'
import * as api from '@/api/digitalMarketing/scriptLibrary'
import { inDays } from '@server/core/clock'
import { finds, pageOf } from '@server/core/lists'
import { serve } from '@server/core/serve'

/**
 * The last two parts tie a script to a field of the lead and that field's label. Scripts that ask
 * for nothing to record leave them out.
 */
type Script = [keyWords: string, content: string, field?: string, label?: string]

/** What to say at each stage of a lead. 100 and 110 are the revisits after the purchase. */
const byStage: Record<number, [category: string, ...Script[]]> = {
  20: [
    '建联首呼',
    [
      '开场,首呼',
      '{客户}您好，我是Korvel卡车的销售顾问{顾问}，看到您在了解我们的车型。这车是您自己买吗？',
      'buyCarForSelf',
      '是否本人购车',
    ],
    ['工况,线路', '您主要跑什么线路，拉什么货？', 'workingConditionId', '工况场景'],
    ['车型', '您比较看好哪一款？我按您的工况给您算一算。', 'intentionCarType', '意向车型'],
    ['购车时间', '您打算什么时候用车？', 'intentionLevel', '意向等级'],
  ],
  30: [
    '添加微信',
    ['微信', '{客户}，方便加个微信吗？我把配置和报价发给您。', 'wechatNo', '客户微信号'],
    ['品牌,介绍', '我先发您一份品牌介绍，有问题随时找我。'],
  ],
  40: [
    '锁定产品',
    ['关注点,油耗', '{客户}，选车时您最看重哪几点？', 'focusTagId', '关注点'],
    ['品鉴官', '您附近就有开同款车的车主，可以约他聊聊真实感受。'],
  ],
  50: [
    '邀约到店',
    ['顾虑,抗拒', '{客户}，上次的资料您看了吗？还有哪些顾虑？', 'coreResistancePoint', '核心抗拒点'],
    ['试驾,到店', '这周店里有试驾车，约个时间体验一下？'],
  ],
  60: [
    '提供方案',
    ['金融,付款', '{客户}，全款、低息和免息三种方案我都算好了，您倾向哪一种？', 'purchaseMethod', '付款方式'],
    ['活动,保险', '本月订车送两次保养，挂车和保险也可以一起办。'],
  ],
  70: [
    '逼单成交',
    ['下定,成交', '{客户}，方案按您的意思改好了。今天下定，可以锁定这批排产。'],
    ['定金', '定金在线支付就可以，我把下单的步骤发给您。'],
  ],
  80: ['成单交车', ['交车,提车', '{客户}，您的车已经排产，交车前我会提前和您约时间。']],
  100: ['首次回访', ['回访,满意度', '{客户}您好，新车用着还顺手吗？对交车服务满意吗？']],
  110: [
    '再次回访',
    ['回访,热线', '{客户}您好，我是Korvel卡车的{顾问}，有什么可以帮您？'],
    ['转介绍', '身边有朋友想买车的话，欢迎推荐给我。'],
  ],
}

/**
 * The category doubles as the name of the stage's action. A stage without an entry, such as 90,
 * gives undefined.
 */
export const actionAt = (stage: number) => byStage[stage]?.[0]

/** The texts that a consultant can say to a customer at a stage. */
function scriptsAt(stage: number, consultant: string, customer: string) {
  // The first element is the category and is skipped. The fallback has only that element, so an
  // unknown stage gives an empty list instead of failing.
  const [, ...scripts] = byStage[stage] ?? ['']
  // The second script of stage 30 gets id 30 * 10 + 1 = 301. The names are passed as functions
  // because `replace` would otherwise interpret `$` patterns in them. Each placeholder is replaced
  // once per text, so a script must not repeat one.
  return scripts.map(([keyWords, content, associatedField, associatedFieldName], index) => ({
    id: stage * 10 + index,
    keyWords,
    content: content.replace('{顾问}', () => consultant).replace('{客户}', () => customer),
    associatedField,
    associatedFieldName,
  }))
}

serve(api.queryTalkLibraryList, storeStaff, ({ followStatus, customerName }, { member }) =>
  scriptsAt(followStatus, member.name, customerName),
)

// Integer keys are listed in ascending order, so the stages arrive sorted however the table is
// written.
serve(api.getStatus, storeStaff, () =>
  Object.entries(byStage).map(([id, [categoryName]]) => ({ id: Number(id), categoryName })),
)

// Here `id` is a stage, not the id of a script. No customer is known, so 老板 stands in his place.
// The keyword is matched after the names are filled in. The modification day is derived too: the
// second script of stage 30 lies 30 / 5 + 1 = 7 days back.
serve(api.scriptQueryPage, storeStaff, ({ id, keyWord, ...page }, { member }) => {
  const found = Object.keys(byStage)
    .map(Number)
    .filter(stage => !id || stage === id)
    .flatMap(stage =>
      scriptsAt(stage, member.name, '老板').map((script, index) => ({
        ...script,
        modifyTime: `${inDays(-stage / 5 - index)} 09:30:00`,
      })),
    )
    .filter(one => finds(keyWord, one.keyWords, one.content))
  return pageOf(found, page)
})

/**
 * A type's id is its position, so 油耗 is 1 and 质保 is 2. New types belong at the end if the existing
 * ids are to stay.
 */
const questions = Object.entries({
  油耗: [
    ['KT500 的油耗是多少？', '标载高速工况下，<b>百公里油耗约 28.6 升</b>。'],
    ['冬天油耗为什么会升高？', '低温时机油黏度大、怠速时间长，油耗会高 5% 左右。'],
  ],
  质保: [['整车质保多久？', '整车质保 24 个月，发动机、变速箱和车桥质保 <b>36 个月</b>，不限里程。']],
  金融方案: [['首付最低多少？', '低息金融方案首付 20% 起，免息方案首付 30% 起。']],
  服务网点: [['跑外地坏了怎么办？', '服务网点全国联保，拨打热线后就近派人救援。']],
  上牌: [['可以挂靠上牌吗？', '个人户和公司户都可以上牌，门店可以代办。']],
  交车: [['下定后多久提车？', '现车 3 天内交车，定制车型约 20 天。']],
}).map(([name, entries], index) => ({ id: index + 1, name, entries }))

serve(api.queryClustomerQuestionTypeList, storeStaff, () => questions.map(({ id, name }) => ({ id, name })))
// Tags are removed for the search only, so that 质保 36 is found although a `<b>` stands between the
// two. The answer itself is sent with its markup.
serve(api.queryClustomerQuestionList, storeStaff, ({ typeId, keyWord }) =>
  questions
    .filter(({ id }) => !typeId || id === typeId)
    .flatMap(({ entries }) => entries)
    .filter(texts => finds(keyWord, ...texts.map(text => text.replace(/<\/?b>/g, ''))))
    .map(([question, standardAnswer]) => ({ question, standardAnswer })),
)
