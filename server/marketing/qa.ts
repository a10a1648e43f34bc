/*
 * Serves a fixed library of questions and answers for salespeople. The nested library is flattened
 * once, when the module loads, into a list of types and a list of questions, and requests only
 * filter and page those lists.
 */
import { salesForce } from '@/api/audience'
import { queryQuestionList, queryQuestionTypeList } from '@/api/marketing/qa'
import { finds, pageOf } from '@server/core/lists'
import { serve } from '@server/core/serve'

/** Questions with their answers, by type and sub-type. A sub-type may have no name. */
const library: Record<string, Record<string, Record<string, string>>> = {
  产品: {
    '': {
      '纯电和换电车型怎么选？': '日行驶里程在300公里以内、有固定场站的选纯电；多班倒、等不起充电的选换电。',
      '满载续航有多少？': '423kWh车型满载约260公里，600kWh车型约370公里，可用能耗测算按线路核算。',
    },
    电池: {
      '电池质保多久？': '8年或80万公里，以先到者为准，质保期内容量不低于70%。',
      '冬季续航下降多少？': '零下10℃时约下降15%，出车前插枪预热可以减少一半。',
      '电池涉水安全吗？': '电池包防护等级为IP68，涉水深度不超过轮毂中心即可。',
    },
  },
  补能: {
    充电: {
      '充满一次要多久？': '双枪快充从20%充到95%约需60分钟。',
      '自建充电站需要什么条件？': '需要场地和变压器容量，每4台车建议配一台320kW双枪充电桩。',
    },
    换电: { '换一次电要多久？': '车辆进站到驶离约5分钟，司机不用下车。' },
  },
  金融方案: {
    '': {
      '首付最低多少？': '按揭首付20%起，融资租赁首付10%起，最长60期。',
      '可以只买车、租电池吗？': '换电车型支持车电分离，电池按月支付租金。',
    },
  },
  售后服务: {
    '': {
      '多久保养一次？': '首保5000公里，之后每4万公里或6个月保养一次。',
      '路上抛锚怎么办？': '拨打400热线，就近服务站会在2小时内到场救援。',
    },
  },
  上牌与营运: {
    '': { '北斗入网需要哪些材料？': '道路运输证和行驶证；不办理运营证的车辆只需行驶证，并说明原因。' },
  },
}

/**
 * Ids follow the order of the library, so a type put in the middle changes the ids of those after
 * it.
 */
const types = Object.keys(library).map((name, index) => ({ id: index + 1, name }))

/**
 * A sub-type's id joins its type and its place: 电池 is second in type 1 and gets 11, 充电 is first in
 * type 2 and gets 20. This stays unique with up to ten sub-types per type. Under a nameless
 * sub-type, questions get neither `sonTypeId` nor `sonTypeName`.
 */
const questions = types
  .flatMap(({ id: typeId, name: typeName }) =>
    Object.entries(library[typeName]).flatMap(([sonTypeName, answers], nth) =>
      Object.entries(answers).map(([question, answer]) => ({
        question,
        answer,
        typeId,
        typeName,
        ...(sonTypeName && { sonTypeId: typeId * 10 + nth, sonTypeName }),
      })),
    ),
  )
  .map((question, index) => ({ ...question, id: index + 1 }))

serve(queryQuestionTypeList, salesForce, () => ({ data: types }))

// Without a `typeId` the questions of all types are searched. The names of type and sub-type count
// as searched text too.
serve(queryQuestionList, salesForce, ({ keyword, typeId, ...page }) =>
  pageOf(
    questions.filter(
      one =>
        (!typeId || one.typeId === typeId) &&
        finds(keyword, one.question, one.answer, one.typeName, one.sonTypeName),
    ),
    page,
  ),
)
